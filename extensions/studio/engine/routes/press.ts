import { type Caller, type Card, TessaryError } from '#packages/contracts'
import { studio } from '../state/studio.ts'

const PRESS: Caller = { origin: 'button', user: true }

/** Calls a function as the person’s own press; one that failed throws what its card says. */
export async function press(name: string, input: Record<string, unknown>): Promise<Card> {
  const card = await studio().e.dispatch(name, input, PRESS)
  if (card.state !== 'failed') return card
  const { line = card.summary || 'That didn’t work.', detail, fix } = card.error ?? {}
  throw new TessaryError(line, { detail, fix, status: 400 })
}
