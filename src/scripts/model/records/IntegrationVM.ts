/*
 * Wraps an integration so that scripts can read it, its data rows and their custom fields. The
 * wrappers are stored in the record itself, so wrapping the same record again reuses them instead
 * of nesting them.
 */
import { loadIntegrationById } from '@/core/endpoints/rules'
import { createGuid } from '@/core/text/createGuid'
import type { Integration } from '@/core/records/administratorScript'
import type { Callback } from '../callback'
import { FieldsVM } from './FieldsVM'

/** A row of an integration's data. */
export class IntegrationDataVM {
  constructor(private readonly row: { fields?: unknown }) {}

  /** The same object each time. */
  getFields(): FieldsVM {
    const { fields } = this.row
    if (fields instanceof FieldsVM) return fields
    const wrapped = new FieldsVM(fields)
    this.row.fields = wrapped
    return wrapped
  }
}

interface WrappedIntegration extends Omit<Integration, 'data'> {
  data?: ({ fields?: unknown } | IntegrationDataVM)[]
}

/** The script API for an integration with another system. `loadById` works without a record. */
export class IntegrationVM {
  constructor(private readonly record?: WrappedIntegration | null) {
    if (!record) return
    // Fills in only what is empty, and in the record, so the guid stays the same for later
    // wrappers.
    record.content ||= `manage-integrations-content.html?id=${record.id}`
    record.guid ||= createGuid()
    record.data = record.data?.map((row) =>
      row instanceof IntegrationDataVM ? row : new IntegrationDataVM(row),
    )
  }

  get fn() {
    return this
  }

  get(name: string): unknown {
    return this.record ? Reflect.get(this.record, name) : null
  }

  /**
   * The callback gets a new wrapper, or null if nothing was found; this object keeps its own
   * record.
   */
  async loadById(id: number | string, callback?: Callback) {
    const record = await loadIntegrationById(id)
    callback?.(record ? new IntegrationVM(record) : null)
    return this
  }

  getData() {
    if (!this.record) return []
    // Stores the new list, so that rows a script adds to it stay in the record.
    this.record.data ??= []
    return this.record.data
  }
}
