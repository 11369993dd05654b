import type { ScreenBundle } from '../types/rendering.ts'
import { runBeside, type Said } from './contexts.ts'

export const RENDER_MS = 2000

/**
 * A context has no timers: what a screen waits for has come right after a run, or never does. Each
 * run may find the next thing to wait for.
 */
const MOST_RUNS = 4

/** Has a bundle draw, and answers with its last run. `call` is an expression that gives a text. */
export async function draw(dir: string, bundle: ScreenBundle, call: string): Promise<Said> {
  for (let run = 1; ; run++) {
    const { waits, ...said } = await drawOnce(dir, bundle, call)
    if (!waits || run === MOST_RUNS) return said
  }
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
  const said = await runBeside(dir, bundle, script, mode)
  if (said.how !== 'said') return said
  const [, waits, how, text] = /^(waits|done):(drew|threw):(.*)$/s.exec(said.text) ?? []
  return { how: how === 'drew' ? 'said' : 'threw', text: text ?? '', waits: waits === 'waits' }
}
