import { notBuilt } from '../../state/not-built.ts'
import type { MakeModelRow } from '../types/catalogue.ts'

/** What each model can make, for the home of Make. */
export function makeModels(): MakeModelRow[] {
  return notBuilt('the list of models')
}
