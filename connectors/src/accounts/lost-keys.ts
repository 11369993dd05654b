import { SealedElsewhere } from '#packages/store'
import type { AccountRow, ConnectCore } from '../types.ts'

/** What Accounts says of an account whose key was sealed on another computer. */
export function lostKeyWords({ via }: Pick<AccountRow, 'via'>): string {
  const again = via === 'token' ? 'Paste it' : 'Sign in'
  return `Its key is from another computer. ${again} again.`
}

/** Marks the accounts of a home that came here without what opens its keys. */
export async function noteLostKeys({ accounts, changed }: ConnectCore): Promise<void> {
  const rows = accounts.rows().filter(({ via }) => via === 'token' || via === 'oauth')
  for (const row of rows) {
    const isLost = await accounts.keysOf(row).then(
      () => false,
      (error) => error instanceof SealedElsewhere,
    )
    // One secret opens all of them, or none.
    if (!isLost) return
    const current = accounts.row(row.connector, row.account)
    if (!current || current.at !== row.at) continue
    const words = lostKeyWords(current)
    accounts.update(current, { failed: true, unreachable: undefined, said: words })
    changed()
  }
}
