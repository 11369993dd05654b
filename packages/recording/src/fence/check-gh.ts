import type { Programs } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts, RecordedCall } from '../types/index.ts'

/** Throws a `FenceRefused` when gh is signed in as anybody but the allowed login. */
export async function checkGh(
  programs: Pick<Programs, 'exec'>,
  accounts: AllowedAccounts,
): Promise<void> {
  return notBuilt('checkGh', programs, accounts)
}

/** Whether a call is the one that `checkGh` makes. */
export function asksGhLogin(call: RecordedCall): boolean {
  return notBuilt('asksGhLogin', call)
}
