import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts } from '../types/index.ts'

/** The arguments as they are sent: a search at GitHub stays in the organisation. */
export function fenceAsks(command: string, args: string[], accounts: AllowedAccounts): string[] {
  return notBuilt('fenceAsks', command, args, accounts)
}
