/** What a device or a person is called, as one short line. */
export function nameOf(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  return value.slice(0, 1_000).replace(/\s+/g, ' ').trim().slice(0, 64) || undefined
}
