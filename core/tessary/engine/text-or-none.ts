/** For a field of somebody else’s record: an empty text counts as none. */
export function textOrNone(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined
}
