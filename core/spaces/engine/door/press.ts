import { type Caller, type Card, cardOrThrow, TessaryError } from '#packages/contracts'
import { spaces } from '../bound.ts'

const PRESS: Caller = { origin: 'button', user: true }

/** Calls a function as the person’s own press; one that failed throws what its card says. */
export async function press(name: string, input: Record<string, unknown>): Promise<Card> {
  const card = await spaces().e.dispatch(name, input, PRESS).catch(cardOrThrow)
  if (card.state !== 'failed') return card
  const { line = card.summary, detail, fix } = card.error ?? {}
  throw new TessaryError(line, { detail, fix, status: 400 })
}

/** The card’s data, which every function of Spaces answers as a record. */
export function dataOf({ data }: Card): Record<string, unknown> {
  return (data ?? {}) as Record<string, unknown>
}
