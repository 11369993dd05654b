/** Above this many cells the lines are only compared as sets, so that a save never takes long. */
const MOST_CELLS = 4_000_000

/** How many lines were added and removed. A final line break makes no line of its own. */
export function lineDiff(before: string, after: string): { added: number; removed: number } {
  const { old, new: now } = differing(linesOf(before), linesOf(after))
  if (old.length * now.length > MOST_CELLS) {
    return { added: countMissing(now, old), removed: countMissing(old, now) }
  }
  const kept = commonLength(old, now)
  return { added: now.length - kept, removed: old.length - kept }
}

function linesOf(text: string): string[] {
  const lines = text.replace(/\n$/, '')
  return lines === '' ? [] : lines.split('\n')
}

/** Both without the first and the last lines that they share. */
function differing(old: string[], now: string[]) {
  const shorter = Math.min(old.length, now.length)
  let start = 0
  while (start < shorter && old[start] === now[start]) start++
  let end = 0
  while (end < shorter - start && old.at(-1 - end) === now.at(-1 - end)) end++
  return { old: old.slice(start, old.length - end), new: now.slice(start, now.length - end) }
}

function countMissing(lines: string[], from: string[]): number {
  const there = new Set(from)
  return lines.filter((line) => !there.has(line)).length
}

/** The length of the longest common subsequence. */
function commonLength(old: string[], now: string[]): number {
  let above = new Uint32Array(now.length + 1)
  let row = new Uint32Array(now.length + 1)
  for (const line of old) {
    for (const [index, other] of now.entries()) {
      const left = row[index] ?? 0
      const up = above[index + 1] ?? 0
      row[index + 1] = line === other ? (above[index] ?? 0) + 1 : Math.max(left, up)
    }
    ;[above, row] = [row, above]
  }
  return above[now.length] ?? 0
}
