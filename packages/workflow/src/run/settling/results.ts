import type { NodeResult } from '../types.ts'
import { Unreadable } from '../values.ts'

export type Results = ReturnType<typeof results>

/** Many more would end the engine for want of memory. */
const MOST_LETTERS = 500_000_000

/**
 * What the steps and the eaches of a run gave back, by their keys. All of it stays in memory until
 * the run ends: once that is too much, what comes can’t be read any more, though its step is done.
 */
export function results() {
  const byKey = new Map<string, NodeResult | undefined>()
  let letters = 0

  return {
    has: (key: string) => byKey.has(key),
    /** Whether it is kept. */
    set(key: string, result: NodeResult): boolean {
      letters += result.text.length
      const fits = letters <= MOST_LETTERS
      byKey.set(key, fits ? result : undefined)
      return fits
    },
    /** `id` names it in what this throws. */
    read(key: string, id: string): NodeResult {
      const result = byKey.get(key)
      if (result) return result
      if (byKey.has(key)) throw new Error(`${id} gave back more than the run can keep`)
      throw new Unreadable(`${id} has not given anything back`)
    },
  }
}
