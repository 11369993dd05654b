import type { Thing, UseAnswer } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** Starts an experiment with a thing of another app. */
export async function useInLab(thing: Thing): Promise<UseAnswer> {
  return notBuilt('Use in Lab', thing)
}
