import { notBuilt } from '../not-built.ts'
import type { Milestone } from '../types/making.ts'

/** Adds a turn’s new milestones so that it shows one line for each thing. */
export function foldInto(kept: Milestone[], changes: Milestone[], n: number): Milestone[] {
  return notBuilt('foldInto', kept, changes, n)
}
