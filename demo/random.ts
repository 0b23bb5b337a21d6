/** Seeded random numbers, so that the demo organisation is the same in every run. */
export class Random {
  constructor(private state: number) {}

  /** At least 0 and below 1. */
  next() {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  /** A whole number of 0 to `count` - 1. */
  below(count: number) {
    return Math.floor(this.next() * count)
  }

  chance(probability: number) {
    return this.next() < probability
  }

  pick<T>(list: readonly T[]): T {
    const picked = list[this.below(list.length)]
    if (picked === undefined) throw new Error('Nothing to pick from')
    return picked
  }

  /** Up to `count` different entries. */
  sample<T>(list: readonly T[], count: number): T[] {
    const rest = [...list]
    const sample: T[] = []
    while (sample.length < count && rest.length) {
      sample.push(...rest.splice(this.below(rest.length), 1))
    }
    return sample
  }
}
