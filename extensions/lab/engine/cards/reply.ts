import { notBuilt } from '../state/not-built.ts'
import type { ReplyPart } from '../types/cards.ts'

/** An agent’s reply as cards, when it is nothing else; else as its words. */
export function cardsFromReply(text: string, pile?: string): ReplyPart[] {
  return notBuilt('cardsFromReply', text, pile)
}
