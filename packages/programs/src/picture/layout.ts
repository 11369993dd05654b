import type { PictureDraft } from './types.ts'

type Unplaced = Pick<PictureDraft, 'id' | 'slot' | 'needs'>

/** By step: one column after the last that it follows. */
export function columnsOf(drafts: Unplaced[]): Map<string, number> {
  const byId = new Map(drafts.map((draft) => [draft.id, draft]))
  const columns = new Map<string, number>()

  function columnOf({ id, slot, needs }: Unplaced, above: string[]): number {
    const placed = columns.get(id)
    if (placed !== undefined) return placed
    const before = needs.map((need) => {
      const draft = byId.get(need)
      return draft && !above.includes(need) ? columnOf(draft, [...above, id]) : 0
    })
    const column = slot === 'when' ? 0 : Math.max(0, ...before) + 1
    columns.set(id, column)
    return column
  }
  for (const draft of drafts) columnOf(draft, [draft.id])
  return columns
}

/**
 * By step: its lane, 0 being the middle. `even` spaces each column evenly; else a step comes as
 * near as it can to what it follows.
 */
export function lanesOf(
  drafts: Unplaced[],
  columns: Map<string, number>,
  { even }: { even: boolean },
): Map<string, number> {
  const lanes = new Map<string, number>()
  const groups = Map.groupBy(drafts, ({ id }) => columns.get(id) ?? 0)
  for (const [, column] of [...groups].sort(([one], [other]) => one - other)) {
    const wishes = column.map(({ id, needs }, at) => {
      const followed = needs.flatMap((need) => lanes.get(need) ?? [])
      const lane =
        even || followed.length === 0
          ? at - (column.length - 1) / 2
          : toHalf(followed.reduce((sum, each) => sum + each, 0) / followed.length)
      return { id, lane }
    })
    if (!even) wishes.sort((one, other) => one.lane - other.lane)
    const columnLanes = even
      ? wishes.map(({ lane }) => lane)
      : spreadLanes(wishes.map(({ lane }) => lane))
    wishes.forEach(({ id }, at) => {
      lanes.set(id, columnLanes[at] ?? 0)
    })
  }
  return lanes
}

/** The lanes nearest to those wanted, in rising order, that lie at least 1 apart. */
export function spreadLanes(wants: number[]): number[] {
  // Less its place, each lane only has to be no lower than the one before: neighbours that are
  // out of order share their mean.
  const pools: { sum: number; size: number }[] = []
  for (const [at, want] of wants.entries()) {
    let pool = { sum: want - at, size: 1 }
    for (let last = pools.at(-1); last && meanOf(last) > meanOf(pool); last = pools.at(-1)) {
      pool = { sum: last.sum + pool.sum, size: last.size + pool.size }
      pools.pop()
    }
    pools.push(pool)
  }
  return pools
    .flatMap((pool) => Array<number>(pool.size).fill(meanOf(pool)))
    .map((lane, at) => toHalf(lane + at))
}

function meanOf({ sum, size }: { sum: number; size: number }) {
  return sum / size
}

/** The nearest half; a tie goes up. */
function toHalf(lane: number) {
  return Math.round(lane * 2) / 2 + 0
}
