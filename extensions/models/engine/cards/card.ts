import type { LibraryModel, ModelRun } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { CardReads, LibraryCard, LibraryFacts } from '../types.ts'

/** The card of a model, or of one of its runs. */
export function card(_model: LibraryModel, _reads: CardReads, _run?: ModelRun): LibraryCard {
  return notHereYet('card')
}

/** The card with all that is known of the model. */
export function facts(_model: LibraryModel, _reads: CardReads, _run?: ModelRun): LibraryFacts {
  return notHereYet('facts')
}
