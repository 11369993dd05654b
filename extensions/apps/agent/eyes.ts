import { perEngine } from '#packages/engine'
import type { Eyes } from '../engine/types/eyes.ts'

/** By the folder in which a turn runs. */
const eyes = perEngine(() => new Map<string, Eyes>())

/** Gives the turn in a folder its eyes; without any it takes them away. */
export function giveEyes(folder: string, given?: Eyes) {
  if (given) eyes().set(folder, given)
  else eyes().delete(folder)
}

export function eyesOf(folder: string): Eyes | undefined {
  return eyes().get(folder)
}
