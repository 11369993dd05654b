/** A PNG file cut into parts no taller than `max` pixels, or whole. */
export function cutPng(_png: Buffer, _max = 1600): Promise<Buffer[]> {
  throw new Error('not here yet')
}
