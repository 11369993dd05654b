import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest } from '../types/records.ts'

/** Notes whether the charge was the price; undefined when there is nothing to compare. */
export function checkPrice(
  request: Pick<
    MakingRequest,
    'id' | 'model' | 'task' | 'cost' | 'estimate' | 'expected' | 'bound'
  >,
): boolean | undefined {
  return notBuilt('checking prices', request)
}
