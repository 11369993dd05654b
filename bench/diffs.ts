import { fileDiff } from '#packages/diffs'

/*
 * What the diff of a file costs the engine, whose loop waits for it at each change that a coding
 * helper makes: at worst, when so little is left of a text that the search for the shortest way
 * gives up. One changed line of as long a text is the floor.
 */

const ROUNDS = 9

for (const lines of [2_000, 20_000]) {
  const before = textOf(lines, 'before')
  const floor = timed(before, before.replace('before 7 ', 'changed '))
  const worst = timed(before, textOf(lines, 'after'))
  console.log(
    `${lines} lines written anew: ${worst.toFixed(1)} ms, ${(worst / floor).toFixed(1)} times one changed line`,
  )
}

function textOf(lines: number, word: string): string {
  return Array.from({ length: lines }, (_, n) => `  ${word} ${n} of the text\n`).join('')
}

function timed(before: string, after: string): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now()
    fileDiff('a', before, after)
    return performance.now() - start
  })
  return times.sort((a, b) => a - b)[ROUNDS >> 1] ?? Number.NaN
}
