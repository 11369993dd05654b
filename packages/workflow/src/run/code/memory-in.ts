import { notHereYet } from '../../not-here-yet.ts'
import type { ProgramMemory } from '../types.ts'

/** What the program in this folder remembers. */
export function memoryIn(_folder: string): ProgramMemory {
  return notHereYet('memoryIn')
}
