import { helpersAtWork, perEngine } from '#packages/engine'
import { storage } from '../../storage/index.ts'

/** The coding helpers that make extensions, each named by the extension’s id. */
export const makingHelpers = perEngine((e) =>
  helpersAtWork({ app: 'apps', state: e.store.open(storage).state }),
)
