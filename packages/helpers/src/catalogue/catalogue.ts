import { badInput } from '#packages/contracts'
import { EVERYTHING } from '../shared/learned.ts'
import type { OwnPrograms } from '../shared/programs.ts'
import { getHelper } from './getting.ts'
import { helperLooks } from './looks.ts'
import { modelsNow } from './models-now.ts'
import { ownInstall } from './own-install.ts'
import { setupJobs } from './setup-jobs.ts'
import { signInHelper } from './signing-in.ts'
import { helperOf } from './table.ts'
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
export function catalogue(options: CatalogueOptions): Catalogue {
  const { drivers, home, env } = options
  const jobs = setupJobs()
  const installed = (id: string) => ownInstall(id, { home, env })

  return {
    ...helperLooks(options),
    installed,
    getIt(id, what = 'get') {
      const row = helperOf(id)
      const pkg = row?.pkg
      if (!pkg) throw badInput(`The Tessary doesn’t get ${id}.`)
      return jobs.begin(id, { doing: 'getting', what }, (job) => getHelper(job, row, pkg, options))
    },
    signIn(id) {
      const driver = helperOf(id)?.pkg && drivers[id]
      if (!driver) throw badInput(`The Tessary doesn’t sign in to ${id}.`)
      const kind = { doing: 'signing_in', what: 'sign-in' } as const
      return jobs.begin(id, kind, (job) => signInHelper(job, driver, installed(id)?.bin))
    },
    setupOf: jobs.of,
    answerCode(id, code) {
      if (jobs.answer(id, code)) return
      throw badInput(`${helperOf(id)?.name ?? id} isn’t waiting for a code.`)
    },
    stopSetup: jobs.stop,
    onSetup: jobs.onChange,
    modelsNow: (id, bin) => modelsNow(drivers, id, bin),
    takes: async (id, bin) => (await drivers[id]?.takes(bin)) ?? EVERYTHING,
  }
}
