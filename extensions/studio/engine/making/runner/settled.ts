import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest } from '../types/records.ts'

/** The request once it has ended; undefined when that took longer, or when it is gone. */
export async function settled(id: string, ms: number): Promise<MakingRequest | undefined> {
  return notBuilt('waiting for a result', id, ms)
}
