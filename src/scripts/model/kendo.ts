import { createGuid } from '@/core/text/createGuid'

/** Texts with places for values, as scripts fill them. */
export const kendo = {
  format: (template = '', ...values: unknown[]) =>
    template.replace(/\{(\d+)\}/g, (place, index) =>
      Number(index) < values.length ? String(values[Number(index)]) : place,
    ),
  guid: createGuid,
}
