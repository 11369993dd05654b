/** Above this many cells the lines are only compared as sets, so that a save never takes long. */
const MOST_CELLS = 4_000_000

/** How many lines were added and removed. A final line break makes no line of its own. */
export function lineDiff(before: string, after: string): { added: number; removed: number } {
  const { old, new: current } = differing(linesOf(before), linesOf(after))
  if (old.length * current.length > MOST_CELLS) {
    return { added: countMissing(current, old), removed: countMissing(old, current) }
  }
  const common = commonLength(old, current)
  return { added: current.length - common, removed: old.length - common }
}

function linesOf(text: string): string[] {
  const lines = text.replace(/\n$/, '')
  return lines === '' ? [] : lines.split('\n')
}

/** Both without the first and the last lines that they share. */
function differing(old: string[], current: string[]) {
  const shorter = Math.min(old.length, current.length)
  let start = 0
  while (start < shorter && old[start] === current[start]) start++
  let end = 0
  while (end < shorter - start && old.at(-1 - end) === current.at(-1 - end)) end++
  return {
    old: old.slice(start, old.length - end),
    new: current.slice(start, current.length - end),
  }
}

function countMissing(lines: string[], from: string[]): number {
  const there = new Set(from)
  return lines.filter((line) => !there.has(line)).length
}

/** The length of the longest common subsequence. */
function commonLength(old: string[], current: string[]): number {
  let above = new Uint32Array(current.length + 1)
  let row = new Uint32Array(current.length + 1)
  for (const line of old) {
    for (const [index, other] of current.entries()) {
      const beside = row[index] ?? 0
      const up = above[index + 1] ?? 0
      row[index + 1] = line === other ? (above[index] ?? 0) + 1 : Math.max(beside, up)
    }
    ;[above, row] = [row, above]
  }
  return above[current.length] ?? 0
}
