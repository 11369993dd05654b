import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts } from '../types/index.ts'

/** The list of Google sign-ins with the allowed one alone. */
export function filterGogList(out: string, accounts: AllowedAccounts): string {
  return notBuilt('filterGogList', out, accounts)
}

/**
 * A list or search at GitHub with the organisation’s items alone; undefined for any other call.
 * `dropped` counts the others; it is -1 for an answer that can’t be read.
 */
export function filterGhRead(
  args: string[],
  out: string,
): { out: string; dropped: number } | undefined {
  return notBuilt('filterGhRead', args, out)
}
