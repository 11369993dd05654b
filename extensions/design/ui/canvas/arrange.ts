export interface Box {
  x: number
  y: number
  w: number
  h: number
}

interface Laid {
  id: string
  size: { w: number; h: number }
  /** Where the person put it. */
  pos?: { x: number; y: number }
}

/** Room between screens, and above each for its name. */
const GAP = 120
const ABOVE = 220
/** How much wider than high they lie together. */
const WIDER = 1.7

/**
 * Where each screen lies: in rows, each at its place, until the person puts it elsewhere. One that
 * would be covered by such a screen lies under them all.
 */
export function arrange(screens: readonly Laid[]): Map<string, Box> {
  const area = screens.reduce((sum, { size }) => sum + (size.w + GAP) * (size.h + ABOVE), 0)
  const room = Math.sqrt(area * WIDER)
  const boxes = new Map<string, Box>()
  let [x, y, high] = [0, 0, 0]
  for (const { id, size, pos } of screens) {
    if (x > 0 && x + size.w > room) {
      y += high + ABOVE
      x = 0
      high = 0
    }
    boxes.set(id, { x, y, ...pos, ...size })
    x += size.w + GAP
    high = Math.max(high, size.h)
  }
  const placed = screens.filter(({ pos }) => pos).flatMap(({ id }) => boxes.get(id) ?? [])
  let under = Math.max(0, ...[...boxes.values()].map((box) => box.y + box.h)) + ABOVE
  for (const { id, size, pos } of screens) {
    const box = boxes.get(id)
    if (pos || !box || !placed.some((one) => isOver(one, box))) continue
    boxes.set(id, { x: 0, y: under, ...size })
    under += size.h + ABOVE
  }
  return boxes
}

function isOver(a: Box, b: Box): boolean {
  return a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h
}

/** The box around them all. */
export function around(boxes: Iterable<Box>): Box {
  const all = [...boxes]
  const x = Math.min(...all.map((box) => box.x))
  const y = Math.min(...all.map((box) => box.y))
  return {
    x,
    y,
    w: Math.max(...all.map((box) => box.x + box.w)) - x,
    h: Math.max(...all.map((box) => box.y + box.h)) - y,
  }
}
