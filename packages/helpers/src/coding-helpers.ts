import { catalogue } from './catalogue/catalogue.ts'
import { serve } from './catalogue/serve.ts'
import type { Catalogue, Drivers } from './catalogue/types.ts'
import { claudeCode } from './claude-code/driver.ts'
import { codex } from './codex/driver.ts'
import { ownPrograms } from './shared/programs.ts'
import type { Serve } from './types.ts'

export interface CodingHelpersOptions {
  /** The app’s home folder. */
  home?: string
  /** The engine’s own environment. */
  env?: NodeJS.ProcessEnv
  /** Put over the real drivers, by helper id. */
  drivers?: Drivers
  /** Stands for the environment of the person’s login shell, so that no shell is asked. */
  shell?: NodeJS.ProcessEnv
}

/** The coding helpers as one engine has them. */
export interface CodingHelpers extends Catalogue {
  drivers: Drivers
  /** Offers an agent’s tools to a helper. */
  serve: Serve
  shell?: NodeJS.ProcessEnv
  /** Ends every program that was started here, at once: turns, sign-ins, npm. */
  stop(): void
}

/**
 * The coding helpers of one engine. What is kept “while the engine lives” lives in here: what the
 * drivers learned of the installed programs, their taps, the looks and the setup jobs.
 */
export function codingHelpers(options: CodingHelpersOptions = {}): CodingHelpers {
  const { home, env, shell } = options
  const programs = ownPrograms()
  const drivers: Drivers = {
    'claude-code': claudeCode({ programs, home, env }),
    codex: codex({ programs, home, env }),
    ...options.drivers,
  }
  return {
    ...catalogue({ drivers, programs, home, env }),
    drivers,
    serve,
    shell,
    stop: programs.stop,
  }
}
