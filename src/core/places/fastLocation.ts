import type { LocationType } from '../codes'
import { parseServerDate } from '../dates/dates'
import type {
  CompactLocationRow,
  CompoundAddress,
  LocationSetting,
} from '../records/places/location'

type CompactField = NonNullable<CompactLocationRow['f']>[number]

/**
 * A location or group from the server's full list. There may be thousands, so they are frozen,
 * which stops Vue making them reactive, and field values and addresses are computed lazily.
 */
export class FastLocation {
  readonly id: number
  readonly name: string
  readonly locationtype: LocationType
  /** User groups that may use the location; empty means everybody. */
  readonly groups: readonly number[]
  readonly co: CompoundAddress | null
  readonly order: number
  /** Preparation and clean-up, in minutes. */
  readonly p: number
  readonly c: number
  readonly resourcetypes: readonly number[]
  /** Ids of the groups above, the direct parent first. */
  readonly pids: readonly number[]
  private readonly row: CompactLocationRow
  private readonly readFields: () => Record<string, unknown>
  private readonly readAddress: () => string | undefined

  constructor(row: CompactLocationRow, groupAddresses: ReadonlyMap<number, string>) {
    this.row = row
    this.id = row.id
    this.name = row.n
    this.locationtype = row.t
    this.groups = row.gid ?? []
    this.co = row.co?.[0] ?? null
    this.order = row.o
    this.p = row.p ?? 0
    this.c = row.c ?? 0
    this.resourcetypes = row.rt ?? []
    this.pids = [...(row.pid ?? [])].reverse()
    this.readFields = once(() => fieldValues(row.f ?? []))
    this.readAddress = once(() => {
      const nearest = this.pids.find((id) => groupAddresses.has(id))
      return this.co?.a || (nearest && groupAddresses.get(nearest)) || undefined
    })
    Object.freeze(this)
  }

  get _resourceTypes() {
    return this.resourcetypes
  }

  /** By field id. */
  get fieldsValues() {
    return this.readFields()
  }

  get settings(): LocationSetting[] {
    return (this.row.s ?? []).map(({ n, v }) => ({ id: n, value: v }))
  }

  /** Its own address, or that of the nearest group above that has one. */
  get address() {
    return this.readAddress()
  }
}

export function decodeLocationRows(
  groups: readonly CompactLocationRow[],
  rows: readonly CompactLocationRow[],
): FastLocation[] {
  const addresses = new Map<number, string>()
  for (const { id, co } of groups) if (co?.[0]?.a) addresses.set(id, co[0].a)
  return rows.map((row) => new FastLocation(row, addresses))
}

function once<T>(compute: () => T): () => T {
  let result: { value: T } | undefined
  return () => (result ??= { value: compute() }).value
}

/** A field that has several entries gets the list of their values. */
function fieldValues(entries: readonly CompactField[]): Record<string, unknown> {
  const values: Record<string, unknown> = {}
  for (const entry of entries) {
    const value = fieldValue(entry)
    values[entry.id] = entry.id in values ? [values[entry.id], value].flat() : value
  }
  return values
}

function fieldValue({ a, t, n, d, g }: CompactField): unknown {
  if (a) return [a]
  return t || n || (d && parseServerDate(d)) || g || null
}
