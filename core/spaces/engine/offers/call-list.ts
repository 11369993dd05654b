import { type Card, cardOrThrow, present } from '#packages/contracts'
import type { SpaceOffer } from '#packages/spaces'
import { spaces } from '../bound.ts'

/** Asks an offer’s list function as the person’s own press. */
export async function callList(
  { list = '', listInput }: SpaceOffer,
  asked: { words?: string; account?: string; [other: string]: unknown },
): Promise<Card> {
  const caller = { origin: 'button', user: true } as const
  return spaces()
    .e.dispatch(list, present({ ...listInput, ...asked }), caller)
    .catch(cardOrThrow)
}
