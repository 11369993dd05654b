import type { Context } from 'hono'
import { type Caller, type Card, cardOrThrow, problemOf, TessaryError } from '#packages/contracts'
import { code } from '../bound.ts'

const PRESS: Caller = { origin: 'button', user: true }

/** Calls a function as the person’s press. A failed card is thrown as the screen shows it. */
export async function pressed(name: string, input: object): Promise<Card> {
  const card = await code()
    .e.dispatch(name, input, PRESS)
    .catch(cardOrThrow)
    .catch((error: unknown) => {
      throw plain(error)
    })
  if (card.state !== 'failed') return card
  const { line = card.summary || 'That didn’t work.', detail, fix } = card.error ?? {}
  throw plain(new TessaryError(line, { detail, fix, status: 400 }))
}

/** Code’s screens show a refusal as one line, with what to do at its end. */
export function plain(error: unknown): TessaryError {
  const { line, detail, fix } = problemOf(error)
  const status = error instanceof TessaryError ? error.status : 500
  const whole = fix && !line.includes(fix) ? `${line} ${fix}` : line
  return new TessaryError(whole, { detail, status })
}

/** A route whose every refusal is `plain`. */
export function plainly(answer: (c: Context) => Promise<Response>) {
  return async (c: Context): Promise<Response> => {
    try {
      return await answer(c)
    } catch (error) {
      throw plain(error)
    }
  }
}
