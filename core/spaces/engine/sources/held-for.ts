import { spaces } from '../bound.ts'
import { foundations } from './foundations.ts'

/** By connector: the one account that the space’s sources of it are read through. */
export function heldFor(space: string): Record<string, string> {
  const { offers } = spaces().e.spaces
  const accounts = new Map<string, Set<string>>()
  for (const { kind, account } of foundations().sources.list(space)) {
    const by = offers.find(kind)?.by
    if (account === undefined || by?.where !== 'service') continue
    accounts.set(by.id, (accounts.get(by.id) ?? new Set()).add(account))
  }
  return Object.fromEntries(
    [...accounts].flatMap(([connector, [only = '', ...others]]) =>
      others.length === 0 ? [[connector, only]] : [],
    ),
  )
}
