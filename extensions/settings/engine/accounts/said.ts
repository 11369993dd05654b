import { type Card, TessaryError } from '#packages/contracts'
import type { Said } from '../types.ts'

/** How a press went, from the card of its call. */
export function saidOf({ state, summary, error }: Card): Said {
  if (state !== 'failed') return { ok: true, line: summary || 'Done.' }
  return refused(error?.line || summary || 'That didn’t work.', error?.fix)
}

/** A refusal that was thrown; anything else is thrown on. */
export function refusalOf(error: unknown): Said {
  if (!(error instanceof TessaryError)) throw error
  return refused(error.line, error.fix)
}

export function refused(line: string, fix?: string): Said {
  return { ok: false, line, ...(fix && { fix }) }
}
