export function padZero(value: number | string, size = 2): string {
  return String(value).padStart(size, '0')
}
