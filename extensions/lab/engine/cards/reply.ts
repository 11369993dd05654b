import { notBuilt } from '../state/not-built.ts'
import type { ReplyPart } from '../types/cards.ts'

/** An agent’s reply as cards, when it is nothing else; else as its words. */
export async function cardsFromReply(text: string, pile?: string): Promise<ReplyPart[]> {
  return notBuilt('cardsFromReply', text, pile)
}
