import { notHereYet } from '../not-here-yet.ts'
import type { AccountsPage } from '../types.ts'

export async function accounts(): Promise<AccountsPage> {
  return notHereYet('accounts')
}
