import { notBuilt } from '../../not-built.ts'
import type { OwnStep } from '../../types/trace.ts'

/** The coding helper’s own steps in turn `n` of the chat whose record this folder is. */
export function ownSteps(folder: string, n: number): OwnStep[] {
  return notBuilt('a helper’s steps', folder, n)
}
