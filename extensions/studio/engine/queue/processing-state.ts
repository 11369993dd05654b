import { notBuilt } from '../state/not-built.ts'
import type { ProcessingState } from '../types/processing.ts'

/** What the queue does, and how long it may take. */
export async function processingState(): Promise<ProcessingState> {
  return notBuilt('processingState')
}
