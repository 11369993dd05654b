import { models } from '../bound.ts'
import { card } from '../cards/card.ts'
import { mostUsed } from '../cards/most-used.ts'
import { placesOf } from '../cards/places.ts'
import { cardReads } from '../month/card-reads.ts'
import { monthFixtures } from '../month/fixtures.ts'
import type { LibraryView } from '../types.ts'
import { shelfView } from './shelf-view.ts'

export async function libraryView(): Promise<LibraryView> {
  const { core } = models()
  await core.ready()
  const reads = await cardReads()
  const all = core.library.all()
  return {
    models: all.map((model) => card(model, reads)),
    places: placesOf(monthFixtures()?.views ?? reads.views, all),
    mostUsed: mostUsed(all, reads.month),
    shelf: shelfView(reads.month),
  }
}
