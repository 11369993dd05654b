import { notBuilt } from '../not-built.ts'
import type { ChangedModel } from './add-version.ts'

/** Brings an earlier version back, as the newest. */
export async function goBack(id: string, n: number): Promise<ChangedModel> {
  return notBuilt('goBack', id, n)
}
