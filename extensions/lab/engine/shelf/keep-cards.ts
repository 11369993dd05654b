import { indexShelves } from '../places/index-shelves.ts'
import { writeDataOrigin, writeModelCard } from '../places/shelves.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import type { DataOrigin, ModelCard } from '../types/shelf.ts'
import { toLibrary, toModels } from './hand-over.ts'

/** Puts a model’s card on the shelf, and tells Models. Gives the card’s path. */
export async function keepModelCard(card: ModelCard): Promise<string> {
  const path = writeModelCard(lab().root, card)
  shelvesChanged()
  toModels()
  return path
}

/** Puts a dataset’s origin on the shelf, and its table into the Library. */
export async function keepDataOrigin(origin: DataOrigin): Promise<string> {
  const path = writeDataOrigin(lab().root, origin)
  shelvesChanged()
  await toLibrary([origin.name])
  return path
}

/** Whenever something came onto a shelf, or left it. */
export function shelvesChanged() {
  indexShelves(lab().h)
  changed('shelves')
}
