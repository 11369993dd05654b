import { totalmem } from 'node:os'
import { platformWords } from '#packages/os'
import type { RunsHere } from '../types.ts'

/** What a model takes in memory for each of its bytes. */
const NEEDED = 1.2

/** Whether a model of so many bytes fits in this much memory. */
export function runsHere(bytes: number | null | undefined, memory = totalmem()): RunsHere {
  const { computer } = platformWords()
  const share = ((bytes ?? 0) * NEEDED) / memory
  if (share <= 0.5) return { runs: 'yes', runsWords: `Runs on this ${computer}` }
  return share <= 0.8
    ? { runs: 'tight', runsWords: `Runs on this ${computer}, but tight` }
    : { runs: 'no', runsWords: `Too big for this ${computer}’s memory` }
}
