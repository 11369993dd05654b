import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts, RecordedCall } from '../types/index.ts'

/** Where a recording’s programs went outside the fence, a line each. */
export function fenceRecording(
  dir: string,
  accounts: AllowedAccounts,
  calls?: RecordedCall[],
): string[] {
  return notBuilt('fenceRecording', dir, accounts, calls)
}
