import { notHereYet } from '../not-here-yet.ts'
import type { PickAnswer } from '../types.ts'

export async function pick(
  _space: string,
  _kind: string,
  _asked: { words?: string; other?: string; account?: string },
): Promise<PickAnswer> {
  return notHereYet('pick')
}
