/** An item as the carousel passes it on: numeric strings are converted to integers. */
export type CarouselItem<Given> = Given extends string ? Given | number : Given

export function toCarouselItem<Given>(given: Given): CarouselItem<Given> {
  const isNumeric = typeof given === 'string' && given.trim() !== '' && !Number.isNaN(Number(given))
  return (isNumeric ? Number.parseInt(given, 10) : given) as CarouselItem<Given>
}
