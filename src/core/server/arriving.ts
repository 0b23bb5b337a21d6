type Members = Record<string, (...given: never[]) => Promise<unknown>>

/** Makes the compiler name the members that a list forgot. */
type Complete<All, Names extends readonly unknown[]> = [Exclude<All, Names[number]>] extends [never]
  ? unknown
  : { missing: Exclude<All, Names[number]> }

/**
 * Stands in for members that come with a bundle of their own, which the first call fetches. When
 * that fails, the next call tries again.
 */
export function arriving<Arriving extends Members, const Names extends readonly (keyof Arriving)[]>(
  load: () => Promise<Arriving>,
  names: Names & Complete<keyof Arriving, Names>,
) {
  let bundle: Promise<Arriving> | undefined

  function fetchBundle() {
    bundle ??= load().catch((error: unknown) => {
      bundle = undefined
      throw error
    })
    return bundle
  }

  const members = names.map((name) => [
    name,
    async (...given: never[]) => (await fetchBundle())[name]?.(...given),
  ])
  return Object.fromEntries(members) as Arriving
}
