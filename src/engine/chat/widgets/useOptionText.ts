import type { ChatOption, ChatStepMeta } from '@/core/records/chat'
import { useIntlStore } from '@/session/intlStore'

/** The texts of definitions: written out, or known to the server by a key. */
export function useOptionText() {
  const { t } = useIntlStore()
  return {
    optionText: ({ textString, textKey }: ChatOption | ChatStepMeta) =>
      textString || (textKey ? t(textKey) : ''),
    /** What stands above the options. */
    heading: ({ optionsString, optionsKey }: ChatOption | ChatStepMeta) =>
      optionsString || (optionsKey ? t(optionsKey) : ''),
  }
}
