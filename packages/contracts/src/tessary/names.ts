/** What a device or a person is called, as one short line. */
export function nameOf(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  // Signs that turn the direction of writing would turn what stands around the name, too.
  const line = value.slice(0, 1_000).replace(/[\s\p{Cc}\p{Bidi_Control}]+/gu, ' ')
  return line.trim().slice(0, 64) || undefined
}
