import { createGuid } from '@/core/text/createGuid'

/** String helpers for scripts. `format` fills placeholders such as `{0}`. */
export const kendo = {
  format: (template = '', ...values: unknown[]) =>
    template.replace(/\{(\d+)\}/g, (place, index) =>
      Number(index) < values.length ? String(values[Number(index)]) : place,
    ),
  guid: createGuid,
}
