/** The whole numbers from one to the other, both included. */
export function range(from: number, to: number): number[] {
  return Array.from({ length: to - from + 1 }, (_, at) => from + at)
}

/** The pixels of the shorter side where a resolution’s name doesn’t tell them. */
const SHORT_SIDES: Record<string, number> = { '2K': 1440, '4K': 2160 }

/** Width and height by resolution and shape, both even, the shorter side as the resolution says. */
export function pixels(resolutions: string[], aspects: string[]) {
  return table(resolutions, (resolution) => {
    const short = SHORT_SIDES[resolution] ?? Number.parseInt(resolution, 10)
    return table(aspects, (aspect): readonly [width: number, height: number] => {
      const [x = 1, y = 1] = aspect.split(':').map(Number)
      const long = 2 * Math.round((short * Math.max(x / y, y / x)) / 2)
      return x >= y ? [long, short] : [short, long]
    })
  })
}

function table<Value>(keys: string[], cell: (key: string) => Value): Record<string, Value> {
  return Object.fromEntries(keys.map((key) => [key, cell(key)]))
}
