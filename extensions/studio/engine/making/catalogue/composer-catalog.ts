import { notBuilt } from '../../state/not-built.ts'
import type { ComposerCatalog } from '../types/catalogue.ts'

/** The models of every part, with the price of a usual run. */
export function composerCatalog(): ComposerCatalog {
  return notBuilt('the list of models')
}
