/** Cells a side. */
const GRID = 8

/**
 * Where a frame has which colours: the mean red, green and blue, from 0 to 1, of each cell of an 8 × 8
 * grid, row by row.
 */
export function signature(pixels: Uint8Array, width: number, height: number): number[] {
  const sums = new Float64Array(GRID * GRID * 3)
  const sizes = new Float64Array(GRID * GRID)
  for (let y = 0; y < height; y++) {
    const row = Math.min(GRID - 1, Math.floor((y / height) * GRID))
    for (let x = 0; x < width; x++) {
      const cell = row * GRID + Math.min(GRID - 1, Math.floor((x / width) * GRID))
      const pixel = (y * width + x) * 3
      sizes[cell] = (sizes[cell] ?? 0) + 1
      for (let colour = 0; colour < 3; colour++) {
        const place = cell * 3 + colour
        sums[place] = (sums[place] ?? 0) + (pixels[pixel + colour] ?? 0) / 255
      }
    }
  }
  return Array.from(sums, (sum, place) => sum / (sizes[Math.floor(place / 3)] || 1))
}

/** How unlike two signatures are: from 0 for the same to 1 for black and white. */
export function distance(one: readonly number[], other: readonly number[]): number {
  const total = one.reduce((sum, value, at) => sum + Math.abs(value - (other[at] ?? 0)), 0)
  return total / one.length
}
