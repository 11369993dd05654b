import { notHereYet } from './not-here-yet.ts'
import type { DiffHunk } from './types.ts'

export function hunksOf(_before: string[], _after: string[], _context = 3): DiffHunk[] {
  return notHereYet('hunksOf')
}
