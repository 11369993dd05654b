import type { PictureStep, ProgramPicture } from '../types.ts'

/* In pixels. */
const BOX = { width: 128, height: 32 }
const DIAMOND = { width: 44, height: 24 }
/** Between the middles of two lanes, and between the ends of two columns. */
const LANE = 44
const BETWEEN = 32

export interface PlacedStep {
  step: PictureStep
  left: number
  top: number
  width: number
  height: number
}

/** Where each step of a picture stands, and the lines between them as paths. */
export function layOut({ steps, joins }: ProgramPicture) {
  const lanes = steps.map(({ lane }) => lane)
  const highest = Math.min(0, ...lanes)
  const height = (Math.max(0, ...lanes) - highest) * LANE + BOX.height

  // A column of diamonds alone is as narrow as they are.
  const widths: number[] = []
  for (const { col, diamond } of steps) {
    widths[col] = Math.max(widths[col] ?? 0, sizeOf(diamond).width)
  }
  const lefts = [0]
  for (const [col, width = 0] of widths.entries())
    lefts[col + 1] = (lefts[col] ?? 0) + width + BETWEEN

  const boxes = steps.map((step): PlacedStep => {
    const size = sizeOf(step.diamond)
    const middle = (step.lane - highest) * LANE + BOX.height / 2
    const spare = (widths[step.col] ?? 0) - size.width
    return {
      step,
      left: (lefts[step.col] ?? 0) + spare / 2,
      top: middle - size.height / 2,
      ...size,
    }
  })
  const placed = new Map(boxes.map((box) => [box.step.id, box]))
  const lines = joins.flatMap(({ from, to }) => {
    const [start, end] = [placed.get(from), placed.get(to)]
    return start && end ? lineBetween(start, end) : []
  })
  return { width: Math.max(0, (lefts.at(-1) ?? 0) - BETWEEN), height, boxes, lines }
}

function sizeOf(diamond?: true) {
  return diamond ? DIAMOND : BOX
}

/** From the right end of one to the left end of the other, level at both. */
function lineBetween(start: PlacedStep, end: PlacedStep): string {
  const [x, y] = [start.left + start.width, start.top + start.height / 2]
  const [toX, toY] = [end.left, end.top + end.height / 2]
  const bend = Math.max(BETWEEN / 2, (toX - x) / 2)
  return `M${x} ${y}C${x + bend} ${y} ${toX - bend} ${toY} ${toX} ${toY}`
}
