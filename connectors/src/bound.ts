import { perEngine } from '#packages/engine'
import { makeServices } from './accounts/make-services.ts'
import { adoptFolders } from './adopt-folders.ts'
import { catalogue } from './catalogue/catalogue.ts'
import { ownConnectors } from './own/own-connectors.ts'
import { readers } from './readers/readers.ts'
import { sealedKeys } from './sealed-keys.ts'
import type { Seams, Services } from './types.ts'

/** What a flow put in the place of the outside world before the connect code was made. */
export const swapped = perEngine<{ seams?: Seams }>(() => ({}))

/** The connect code of an engine, with what its routes and functions work on. */
export const bound = perEngine((e) => {
  const code = makeServices(e, catalogue(e.store.now), swapped().seams)
  const services: Services = Object.assign(code, readers(code))
  return {
    e,
    services,
    own: ownConnectors(services),
    sealed: sealedKeys(e),
    /** Takes in the connector folders that were loaded since the last call. */
    adopt: adoptFolders(e, services),
  }
})
