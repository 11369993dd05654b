import { DEMO } from '../demo.ts'
import type { AllowedAccounts } from '../types/index.ts'

/** Those of a replay that names none. */
export const DEMO_ACCOUNTS: AllowedAccounts = { gog: DEMO.address, gh: DEMO.login }

/** The one organisation at GitHub that a flow may reach. */
export const ORG = DEMO.organisation

const ACCOUNT = /^\s*(gog|gh)\s*=\s*(\S+)\s*$/

/** "gog=<address>;gh=<login>". Throws for any other form. */
export function readAccounts(text: string): AllowedAccounts {
  const accounts: AllowedAccounts = {}
  for (const part of text.split(';')) {
    if (!part.trim()) continue
    const [, program, account] = ACCOUNT.exec(part) ?? []
    if (program !== 'gog' && program !== 'gh') {
      throw new Error(`TESSARY_FLOW_ACCOUNTS is gog=<address>;gh=<login>, not “${part.trim()}”`)
    }
    accounts[program] = account
  }
  return accounts
}

/** Whether both are there and name the same account. */
export function isSame(one: unknown, other: unknown): boolean {
  if (typeof one !== 'string' || typeof other !== 'string') return false
  const name = one.trim().toLowerCase()
  return name !== '' && name === other.trim().toLowerCase()
}

export function isOrg(owner: unknown): boolean {
  return isSame(owner, ORG)
}
