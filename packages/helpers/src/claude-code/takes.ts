import { EVERYTHING, learnedOnce } from '../shared/learned.ts'
import type { HelperTakes } from '../types.ts'
import { takesIn } from './help.ts'

export const REFUSABLE = ['--effort', '--permission-mode', '--add-dir'] as const
export type Flag = (typeof REFUSABLE)[number]

/** A flag, or one level of the effort. */
export type Refused = Flag | `--effort=${string}`

/**
 * What the installed programs accept, by their path: what their help says, less what they refused
 * while the engine ran.
 */
export function learnedTakes(readHelp: (bin: string) => Promise<string>) {
  const learned = learnedOnce(async (bin) => takesIn(await readHelp(bin)))
  const refused = new Map<string, Set<Refused>>()

  const refusedBy = (bin: string): ReadonlySet<Refused> => refused.get(bin) ?? new Set()

  function takesNow(bin: string): HelperTakes {
    const takes = learned.known(bin) ?? EVERYTHING
    const less = refusedBy(bin)
    return {
      ...takes,
      effort: takes.effort && !less.has('--effort'),
      efforts: takes.efforts.filter((level) => !less.has(`--effort=${level}`)),
      modes: less.has('--permission-mode') ? [] : takes.modes,
      dirs: takes.dirs && !less.has('--add-dir'),
    }
  }

  return {
    takesNow,
    async takes(bin: string | undefined): Promise<HelperTakes> {
      if (bin === undefined) return EVERYTHING
      await learned.ask(bin)
      return takesNow(bin)
    },
    refusedBy,
    refuse(bin: string, what: Refused) {
      refused.set(bin, new Set([...refusedBy(bin), what]))
    },
  }
}

export type LearnedTakes = ReturnType<typeof learnedTakes>
