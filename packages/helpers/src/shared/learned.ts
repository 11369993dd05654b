import { statSync } from 'node:fs'
import type { HelperTakes } from '../types.ts'

/** What is taken of a program that wasn’t read. */
export const EVERYTHING: HelperTakes = {
  known: false,
  effort: true,
  efforts: [],
  models: [],
  all: false,
  modes: ['plan', 'edit', 'full'],
  dirs: true,
  images: true,
}

/**
 * What was learned of the installed programs, by their path, asked of each once for each version of it.
 * `look` answers undefined when it didn’t understand the program, which is then asked again.
 */
export function learnedOnce<Fact = HelperTakes>(look: (bin: string) => Promise<Fact | undefined>) {
  const facts = new Map<string, { at: number; fact: Fact }>()
  const looks = new Map<string, Promise<void>>()

  /** What is known now, without running anything. */
  function known(bin: string): Fact | undefined {
    const last = facts.get(bin)
    return last && last.at === changedAt(bin) ? last.fact : undefined
  }

  async function learn(bin: string, at: number) {
    const fact = await look(bin)
    if (fact) facts.set(bin, { at, fact })
  }

  return {
    known,
    /** Ends once it is known, or can’t be; callers that come meanwhile share the look. */
    async ask(bin: string) {
      if (known(bin)) return
      const at = changedAt(bin)
      const key = `${at} ${bin}`
      const under = looks.get(key) ?? learn(bin, at).finally(() => looks.delete(key))
      looks.set(key, under)
      await under
    },
  }
}

/** In milliseconds; 0 when the file can’t be read. */
function changedAt(bin: string): number {
  try {
    return statSync(bin).mtimeMs
  } catch {
    return 0
  }
}
