import { notHereYet } from '../not-here-yet.ts'
import type { OwnPrograms } from '../shared/programs.ts'
import type { Catalogue, Drivers } from './types.ts'

export interface CatalogueOptions {
  drivers: Drivers
  /** Starts npm and the looks, which end with the engine. */
  programs: OwnPrograms
  /** The app’s home folder. */
  home?: string
  env?: NodeJS.ProcessEnv
}

/** Finds, gets, updates and signs in to the coding helpers on this computer. */
export function catalogue(_options: CatalogueOptions): Catalogue {
  return {
    detect: async () => ({ state: 'not_installed' }),
    forget() {},
    installed: () => undefined,
    getIt: () => notHereYet('getting a helper'),
    signIn: () => notHereYet('signing in to a helper'),
    setupOf: () => undefined,
    answerCode: () => notHereYet('signing in to a helper'),
    stopSetup() {},
    onSetup: () => () => {},
    modelsNow: () => ({ live: false, models: [] }),
    takes: async () => notHereYet('what a helper takes'),
  }
}
