import { DEMO } from '../demo.ts'
import { notBuilt } from '../not-built.ts'
import type { AllowedAccounts } from '../types/index.ts'

/** Those of a replay that names none. */
export const DEMO_ACCOUNTS: AllowedAccounts = { gog: DEMO.address, gh: DEMO.login }

/** "gog=<address>;gh=<login>". Throws for any other form. */
export function readAccounts(text: string): AllowedAccounts {
  return notBuilt('readAccounts', text)
}
