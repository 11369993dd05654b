import { notBuilt } from '../state/not-built.ts'
import type { Segment } from '../types/item.ts'

export interface CutAsk {
  how: 'split' | 'extract' | 'join' | 'keep-whole'
  /** Unchecked, as are the times of cuts. */
  parts?: unknown
  cuts?: number[]
  keepOriginal?: boolean
  /** Of the call, which the job ends. */
  run?: string
}

/** Queues the cutting of a video, or leaves it whole, which takes no job. */
export function cut(item: string, ask: CutAsk): { job: string | null; parts?: Segment[] } {
  return notBuilt('cut', item, ask)
}
