import { type Caller, type Card, TessaryError } from '#packages/contracts'
import { inbox } from './bound.ts'

export const PRESS: Caller = { origin: 'button', user: true }

/** Calls a function as the person’s own press; one that failed throws what its card says. */
export async function press(name: string, input: Record<string, unknown>): Promise<Card> {
  const card = await inbox().e.dispatch(name, input, PRESS)
  if (card.state !== 'failed') return card
  const { line = card.summary, detail, fix } = card.error ?? {}
  throw new TessaryError(line, { detail, fix, status: 400 })
}
