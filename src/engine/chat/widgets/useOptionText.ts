import type { ChatOption, ChatStepMeta } from '@/core/records/chat'
import { useIntlStore } from '@/session/intlStore'

/** Resolves a chart's texts, which are either literal or translation keys. */
export function useOptionText() {
  const { t } = useIntlStore()
  return {
    optionText: ({ textString, textKey }: ChatOption | ChatStepMeta) =>
      textString || (textKey ? t(textKey) : ''),
    heading: ({ optionsString, optionsKey }: ChatOption | ChatStepMeta) =>
      optionsString || (optionsKey ? t(optionsKey) : ''),
  }
}
