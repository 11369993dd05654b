import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts } from '../types/index.ts'

/** Why a program mustn’t be run so; undefined when it may. */
export function refusedProgram(
  command: string,
  args: string[],
  accounts: AllowedAccounts,
): string | undefined {
  return notBuilt('refusedProgram', command, args, accounts)
}
