import type { LocationRecord } from '@/core/records/places/location'

/** The addresses of a location's pictures; null when it has no field for them. */
export function locationImages({ fields }: Pick<LocationRecord, 'fields'>): string[] | null {
  const field = fields?.find(({ fieldname }) => fieldname === 'locationImages')
  if (!field) return null
  const pictures = Array.isArray(field.value) ? (field.value as { image: string }[]) : []
  return pictures.map(({ image }) => image)
}
