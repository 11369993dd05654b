import type { ServiceEntry } from '#connectors/src'
import { upperFirst } from '#packages/contracts'

/** How an account stands, and what can be seen through it. */
export function accountLine(account: ServiceEntry['accounts'][number]): string | undefined {
  const { failed, said, unreachable, seen, way } = account
  if (failed) return said ?? 'It stopped taking its key.'
  if (unreachable) return 'It didn’t answer the last time.'
  return [seen, way === 'env' && 'with a key from this computer’s environment']
    .filter(Boolean)
    .join(' · ')
}

/** A service’s row in the list: who it is connected as, else what it has. */
export function serviceLine(service: ServiceEntry): string {
  const { state, accounts, unfinished, said, line, notYet } = service
  if (state === 'waiting') return 'Waiting for you'
  if (unfinished) return said ?? 'It didn’t connect.'
  if (accounts.length > 0) return accounts.map(({ who }) => who).join(', ')
  return upperFirst(notYet ?? line)
}
