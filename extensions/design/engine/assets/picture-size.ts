/** A picture’s size from its first bytes; undefined when they don’t tell. */
export function pictureSize(
  _bytes: Uint8Array,
  _fileName?: string,
): { w: number; h: number } | undefined {
  throw new Error('not here yet')
}
