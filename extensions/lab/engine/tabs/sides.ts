import { notBuilt } from '../not-built.ts'
import type { ChatAnswer, TakenSide } from '../types/tabs.ts'

export { sideFence } from './side-fence.ts'

/** Makes an experiment of the chat beside a tab; `drop` takes the chat away from there. */
export async function takeSide(
  address: string,
  options: { drop?: boolean } = {},
): Promise<TakenSide> {
  return notBuilt('a side chat that becomes an experiment', address, options)
}

/** Keeps or drops the chat beside a tab that closes. A turn at work is stopped, and its end awaited by itself. */
export async function closeSide(
  address: string,
  answer?: ChatAnswer,
): Promise<TakenSide | undefined> {
  return notBuilt('the chat of a tab that closes', address, answer)
}
