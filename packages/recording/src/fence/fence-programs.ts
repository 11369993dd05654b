import type { Programs } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts, AskingPrograms } from '../types/index.ts'

export interface FenceOptions {
  onRefuse?(line: string): void
  /** Asks for what is refused too, and drops the answer: so a replay uses it up. */
  askAnyway?: boolean
}

/** Programs that reach the allowed accounts alone. A refused one answers with the code 126. */
export function fencePrograms(
  programs: Programs,
  accounts: AllowedAccounts,
  options: FenceOptions = {},
): Required<AskingPrograms> {
  return notBuilt('fencePrograms', programs, accounts, options)
}
