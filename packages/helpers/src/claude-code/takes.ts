import { statSync } from 'node:fs'
import type { HelperTakes } from '../types.ts'
import { takesIn } from './help.ts'
import { EVERYTHING } from './models.ts'

export const REFUSABLE = ['--effort', '--permission-mode', '--add-dir'] as const
export type Flag = (typeof REFUSABLE)[number]

/** A flag, or one level of the effort. */
export type Refused = Flag | `--effort=${string}`

/**
 * What the installed programs accept, by their path: read from their help once for each version,
 * less what they refused while the engine ran.
 */
export function learnedTakes(readHelp: (bin: string) => Promise<string>) {
  const told = new Map<string, { at: number; takes: HelperTakes }>()
  const looks = new Map<string, Promise<void>>()
  const refused = new Map<string, Set<Refused>>()

  const refusedBy = (bin: string): ReadonlySet<Refused> => refused.get(bin) ?? new Set()

  function takesNow(bin: string): HelperTakes {
    const known = told.get(bin)
    const takes = known && known.at === changedAt(bin) ? known.takes : EVERYTHING
    const less = refusedBy(bin)
    return {
      ...takes,
      effort: takes.effort && !less.has('--effort'),
      efforts: takes.efforts.filter((level) => !less.has(`--effort=${level}`)),
      modes: less.has('--permission-mode') ? [] : takes.modes,
      dirs: takes.dirs && !less.has('--add-dir'),
    }
  }

  async function look(bin: string, at: number) {
    const takes = takesIn(await readHelp(bin))
    if (takes) told.set(bin, { at, takes })
  }

  return {
    takesNow,
    async takes(bin: string | undefined): Promise<HelperTakes> {
      if (bin === undefined) return EVERYTHING
      const at = changedAt(bin)
      if (told.get(bin)?.at !== at) {
        const key = `${at} ${bin}`
        const under = looks.get(key) ?? look(bin, at).finally(() => looks.delete(key))
        looks.set(key, under)
        await under
      }
      return takesNow(bin)
    },
    refusedBy,
    refuse(bin: string, what: Refused) {
      refused.set(bin, new Set([...refusedBy(bin), what]))
    },
  }
}

export type LearnedTakes = ReturnType<typeof learnedTakes>

/** In milliseconds; 0 when the file can’t be read. */
function changedAt(bin: string): number {
  try {
    return statSync(bin).mtimeMs
  } catch {
    return 0
  }
}
