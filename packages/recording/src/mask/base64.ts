import { wordsOf } from '../normal/content-type.ts'

/** Swaps the words that a text holds as base64: a JSON body in a signed link, a name in a sign-in. */
export function swapBase64(text: string, swap: (words: string) => string): string {
  let swapped = ''
  let done = 0
  for (const [at, end] of base64Runs(text)) {
    swapped += text.slice(done, at) + swapRun(text.slice(at, end), swap)
    done = end
  }
  return swapped + text.slice(done)
}

/** Start and end of each. One pattern for a whole run would overflow at a picture of some megabytes. */
function base64Runs(text: string): [at: number, end: number][] {
  const start = /[\w+/-]{16}/g
  const after = /[^\w+/-]/g
  const runs: [number, number][] = []
  for (let match = start.exec(text); match; match = start.exec(text)) {
    after.lastIndex = start.lastIndex
    let end = after.exec(text)?.index ?? text.length
    for (let padding = 0; padding < 2 && text[end] === '='; padding++) end++
    runs.push([match.index, end])
    start.lastIndex = end
  }
  return runs
}

function swapRun(run: string, swap: (words: string) => string): string {
  if (!/[^\da-f]/i.test(run)) return run
  const words = wordsOf(Buffer.from(run, 'base64'), '')
  const swapped = words && swap(words)
  if (!swapped || swapped === words) return run
  const inLink = /[-_]/.test(run)
  const bare = Buffer.from(swapped).toString('base64url')
  const encoded = inLink ? bare : bare.replaceAll('-', '+').replaceAll('_', '/')
  // A run that needed no padding may have got some: strict readers refuse one without it.
  const padded = run.endsWith('=') || (!inLink && run.length % 4 === 0)
  return padded ? encoded.padEnd(Math.ceil(encoded.length / 4) * 4, '=') : encoded
}
