import { notBuilt } from '../not-built.ts'
import type { FlowBench, Mask } from '../types/index.ts'

export function maskedBench(bench: FlowBench, mask: Mask): FlowBench {
  return notBuilt('maskedBench', bench, mask)
}
