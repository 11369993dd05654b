import { notHereYet } from './not-here-yet.ts'
import type { EditOp } from './types.ts'

export function editScript(_a: string[], _b: string[], _most = 4_000_000): EditOp[] {
  return notHereYet('editScript')
}
