import { notBuilt } from '../state/not-built.ts'
import type { DataOrigin, ModelCard } from '../types/shelf.ts'

/** Puts a model’s card on the shelf, and tells Models. Gives the card’s path. */
export async function keepModelCard(card: ModelCard): Promise<string> {
  return notBuilt('keepModelCard', card)
}

/** Puts a dataset’s origin on the shelf, and its table into the Library. */
export async function keepDataOrigin(origin: DataOrigin): Promise<string> {
  return notBuilt('keepDataOrigin', origin)
}
