import { reactive, toRaw } from 'vue'
import { copyRecord, isSame } from '@/core/records/recordCopy'

type Patch = Record<string, unknown>

/** The members that a form object has besides the record's fields (its own properties). */
interface FormRecord<T> {
  /** How the record looked at the start or at the last checkpoint. */
  readonly original: T
  /** The patches since then, oldest first. */
  readonly transforms: Patch[]
  /** The current values of the fields that the record had at creation: what a submit sends. */
  readonly propertiesToSync: T
  /** Those of them that differ from `original`. */
  readonly changes: Partial<T>
  readonly isPristine: boolean
  change(patch?: Partial<T> & Patch): void
  /** From here on the form counts as unchanged. */
  checkpoint(): void
  /** Keeps the currently changed fields in `changes`, even if they are set back later. */
  holdChanges(): void
  reset(): void
}

export type FormObject<T extends object = Patch> = T & FormRecord<T>

class ObservableRecord implements FormRecord<Patch> {
  declare original: Patch
  declare transforms: Patch[]
  declare tracked: string[]
  declare held: string[]

  constructor(record: object) {
    Object.assign(this, record)
    const original = copyRecord(
      Object.fromEntries(Object.entries(record).filter(([, value]) => typeof value !== 'function')),
    )
    // Not enumerable, so that `Object.keys` lists only the record's fields.
    Object.defineProperties(this, {
      original: { value: original, writable: true },
      transforms: { value: [], writable: true },
      tracked: { value: Object.keys(original), writable: true },
      held: { value: [], writable: true },
    })
    return reactive(this)
  }

  get propertiesToSync(): Patch {
    return this.pick(this.tracked, (name) => toRaw(Reflect.get(this, name)))
  }

  get changes(): Patch {
    return this.pick(this.changedNames(), (name) => copyRecord(Reflect.get(this, name)))
  }

  get isPristine(): boolean {
    return this.changedNames().length === 0
  }

  change(patch?: Patch) {
    if (!patch) return
    this.transforms.push(patch)
    Object.assign(this, patch)
  }

  holdChanges() {
    this.held = this.changedNames()
  }

  checkpoint() {
    this.transforms = []
    this.held = []
    this.original = copyRecord(this.propertiesToSync)
  }

  reset() {
    if (this.isPristine) return
    this.transforms = []
    this.held = []
    Object.assign(this, copyRecord(this.original))
  }

  changedNames(): string[] {
    if (this.transforms.length === 0) return []
    return this.tracked.filter(
      (name) => this.held.includes(name) || !isSame(Reflect.get(this, name), this.original[name]),
    )
  }

  pick(names: string[], read: (name: string) => unknown): Patch {
    return Object.fromEntries(names.map((name) => [name, read(name)]))
  }
}

/** A reactive record that tracks its changes. */
export const FormObject = ObservableRecord as unknown as new <T extends object>(
  record: T,
) => FormObject<T>
