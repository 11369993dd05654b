import { SealedElsewhere } from '#packages/store'
import type { AccountRow, ConnectCore } from '../types.ts'

/** What Accounts says of an account whose key was sealed on another computer. */
export function lostKeyWords({ via }: Pick<AccountRow, 'via'>): string {
  const again = via === 'token' ? 'Paste it' : 'Sign in'
  return `Its key is from another computer. ${again} again.`
}

/**
 * Marks the accounts of a home that came here without what opens its keys, and takes the mark off
 * again once that is there.
 */
export async function noteLostKeys({ accounts, changed }: ConnectCore): Promise<void> {
  const rows = accounts.rows().filter(({ via }) => via === 'token' || via === 'oauth')
  const isMarked = (row: AccountRow) => row.said === lostKeyWords(row)
  const [first] = rows
  // One secret opens all of them, or none.
  const isLost = first !== undefined && (await keyState(first)) === 'lost'
  for (const row of isLost ? rows : rows.filter(isMarked)) {
    const state = await keyState(row)
    const current = accounts.row(row.connector, row.account)
    if (!current || current.at !== row.at) continue
    if (state === 'lost' && !isMarked(current)) {
      const words = lostKeyWords(current)
      accounts.update(current, { failed: true, unreachable: undefined, said: words })
      changed()
    } else if (state === 'here' && isMarked(current)) {
      accounts.update(current, { failed: undefined, said: undefined })
      changed()
    }
  }

  /** A locked keychain tells nothing about the key. */
  async function keyState(row: AccountRow): Promise<'here' | 'lost' | undefined> {
    try {
      return (await accounts.keysOf(row)).key === undefined ? undefined : 'here'
    } catch (error) {
      return error instanceof SealedElsewhere ? 'lost' : undefined
    }
  }
}
