import { FIELD_DATATYPES, type FieldDatatype } from '@/core/codes'
import { convertASPNETtoDate, parseServerDate } from '@/core/dates/dates'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { bitwiseAnd } from '../bitwiseAnd'
import type { Callback } from '../callback'

/** A custom field of any kind of record, as the server sends it. */
interface ScriptField {
  fieldname?: string
  code?: string
  name?: string
  value?: unknown
  datatype?: number
  source?: { id: number; text: string }[] | null
  /** The user groups that may see the field; everybody without any. */
  groups?: number[]
}

interface FieldValues {
  /** Also changes the field itself. Calls chain. */
  set(fieldname: string, value: unknown): FieldValues
  [fieldname: string]: unknown
}

const { DATE, DATETIME, TIME, RESOURCE_TYPE, LOCATION_DRILLDOWN, LIST, BITWISE, IMAGES } =
  FIELD_DATATYPES
const dateTypes = new Set<number | undefined>([DATE, DATETIME, TIME] satisfies FieldDatatype[])
const withoutText = new Set<number | undefined>([...dateTypes, RESOURCE_TYPE, LOCATION_DRILLDOWN])

/** Custom fields, as scripts read and change them. */
export class FieldsVM {
  private readonly fields: ScriptField[]
  private values?: FieldValues

  constructor(fields: unknown) {
    this.fields = Array.isArray(fields) ? fields : []
  }

  /** `get('values')` returns the values by field name; any other name, the list of fields. */
  get(name?: string): FieldValues | ScriptField[] {
    if (name !== 'values') return this.fields
    this.values ??= this.readValues()
    return this.values
  }

  private readValues(): FieldValues {
    const entries = this.fields.map((field) => [field.fieldname, readValue(field)])
    const values: FieldValues = {
      ...Object.fromEntries(entries),
      set: (fieldname, value) => {
        if (values[fieldname] === value) return values
        values[fieldname] = value
        const field = this.fields.find((candidate) => candidate.fieldname === fieldname)
        if (field) Reflect.set(field, 'value', value)
        // Cached records are frozen, so scripts can't add fields to them.
        else if (Object.isExtensible(this.fields)) this.fields.push({ fieldname, value })
        return values
      },
    }
    return values
  }

  /** The fields that the signed-in user may see. */
  getVisible(): ScriptField[] {
    const { groupids } = useAuthkitStore()
    return this.fields.filter(
      ({ datatype, code, groups }) =>
        datatype !== IMAGES &&
        code !== 'combinedLink' &&
        (!groups?.length || groups.some((id) => groupids.includes(id))),
    )
  }

  getDefinition(name: string): ScriptField | null {
    const isNamed = (field: ScriptField) => [field.code, field.fieldname, field.name].includes(name)
    return this.fields.find(isNamed) ?? null
  }

  getField(name: string): unknown {
    return this.getDefinition(name)?.value ?? ''
  }

  getFieldText(name: string, callback?: Callback): unknown {
    const field = this.getDefinition(name)
    if (!field) throw new Error(`There is no field “${name}”`)
    const text = readText(field)
    callback?.(text)
    return text
  }
}

function readValue({ datatype, value }: ScriptField): unknown {
  if (!value) return value
  if (dateTypes.has(datatype) && (typeof value === 'string' || value instanceof Date)) {
    return String(value).startsWith('/Date(') ? convertASPNETtoDate(value) : parseServerDate(value)
  }
  if (datatype === BITWISE && Array.isArray(value)) {
    return value.reduce<number>((sum, bit) => sum + Number(bit), 0)
  }
  return value
}

function readText({ datatype, value, source }: ScriptField): unknown {
  if (withoutText.has(datatype)) return undefined
  if (datatype !== LIST && datatype !== BITWISE) return value
  const options = source ?? []
  // Forms store the selected ids as strings.
  const ids = [value].flat().map(String)
  let chosen = options.filter(({ id }) => ids.includes(String(id)))
  // A number may be a bit mask, but in a `LIST` field an option with exactly that id wins.
  const isMask = !Array.isArray(value) && (datatype === BITWISE || !chosen.length)
  if (isMask) chosen = options.filter(({ id }) => bitwiseAnd(Number(value) || 0, id) !== 0)
  return chosen.map(({ text }) => text).join(', ') || null
}
