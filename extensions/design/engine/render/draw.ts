import type { ScreenBundle } from '../types/rendering.ts'
import { cleanBeside } from './clean-beside.ts'
import { cleanDrawn, type Drawn } from './clean-drawn.ts'
import { runBeside, type Said } from './contexts.ts'

export const RENDER_MS = 2000

/**
 * A context has no timers: what a screen waits for has come right after a run, or never does. Each
 * run may find the next thing to wait for.
 */
const MOST_RUNS = 4

/** Reading through more takes seconds. */
const MOST_TAGS = 200_000

export const TOO_MUCH = 'it draws more than a page can hold.'

/** Reading through more letters would hold up the engine. */
const LONG = 100_000

/** Has a bundle draw, and answers with its last run. `call` is an expression that gives a text. */
export async function drawCall(dir: string, bundle: ScreenBundle, call: string): Promise<Said> {
  for (let run = 1; ; run++) {
    const { waits, ...said } = await drawOnce(dir, bundle, call)
    if (waits && run < MOST_RUNS) continue
    return hasTooManyTags(said.text) ? { how: 'threw', text: TOO_MUCH } : said
  }
}

function hasTooManyTags(html: string) {
  let tags = 0
  for (let at = html.indexOf('<'); at >= 0; at = html.indexOf('<', at + 1)) tags += 1
  return tags > MOST_TAGS
}

/** Enough for the longest page that a screen may draw, also on a busy computer. */
const CLEANING_MS = 30_000

/** What was drawn, without anything that could run; '' when that is more than a page can hold. */
export async function clean(drawn: Drawn): Promise<string> {
  if (drawn.markup.length < LONG) return cleanDrawn(drawn)
  return cleanBeside({ drawn }, CLEANING_MS)
}

/** What React’s development build says of an error; undefined when the same call draws there. */
export async function explained(
  dir: string,
  bundle: ScreenBundle,
  call: string,
): Promise<string | undefined> {
  const { how, text } = await drawOnce(dir, bundle, call, 'dev')
  if (how === 'said') return undefined
  return how === 'threw' ? text : ''
}

async function drawOnce(
  dir: string,
  bundle: ScreenBundle,
  call: string,
  mode?: 'dev',
): Promise<Said & { waits?: boolean }> {
  const script = { text: `__answer(() => ${call})`, mostMs: RENDER_MS }
  const outcome = await runBeside(dir, bundle, script, mode)
  if (outcome.how !== 'said') return outcome
  const [, waits, how, text] = /^(waits|done):(drew|threw):(.*)$/s.exec(outcome.text) ?? []
  return { how: how === 'drew' ? 'said' : 'threw', text: text ?? '', waits: waits === 'waits' }
}
