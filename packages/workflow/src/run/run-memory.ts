import { own } from '../graph.ts'
import type { ProgramMemory } from './types.ts'

export type RunMemory = ReturnType<typeof runMemory>

/**
 * What a run recalls and remembers. It recalls what was kept before it began to, whatever another
 * run saves meanwhile, and what it remembers is kept only once it ended well.
 */
export function runMemory(memory: ProgramMemory | undefined) {
  const remembered = new Map<string, unknown>()
  let before: Record<string, unknown> | undefined

  function kept(): ProgramMemory {
    if (memory) return memory
    throw new Error('this run has no folder of its own, so it cannot remember or recall')
  }

  return {
    recall(key: string): unknown {
      before ??= kept().read()
      return own(before, key)
    },
    /** Throws when the run has no memory. */
    check(): void {
      kept()
    },
    remember(key: string, value: unknown): void {
      remembered.set(key, value)
    },
    keys: () => [...remembered.keys()],
    save: () => kept().save(Object.fromEntries(remembered)),
  }
}
