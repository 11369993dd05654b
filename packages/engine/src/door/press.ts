import { type Caller, type Card, cardOrThrow, TessaryError } from '#packages/contracts'
import type { Engine } from '../types/engine.ts'

/** The person pressed a button in the window. */
export const PRESS: Caller = { origin: 'button', user: true }

/**
 * Calls a function as the person’s own press. One that failed throws what its card says, with the
 * app’s own `status`; without one a refusal keeps its own.
 */
export async function pressFor(
  { dispatch }: Pick<Engine, 'dispatch'>,
  name: string,
  input: object,
  status?: number,
): Promise<Card> {
  const called = dispatch(name, input, PRESS)
  const card = await (status === undefined ? called : called.catch(cardOrThrow))
  if (card.state !== 'failed') return card
  const { line = card.summary, detail, fix } = card.error ?? {}
  throw new TessaryError(line, { detail, fix, status: status ?? 400 })
}
