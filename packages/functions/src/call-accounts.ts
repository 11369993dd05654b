import { type FunctionDef, TessaryError, upperFirst } from '#packages/contracts'
import { accountInHand, whichAccount } from './accounts.ts'
import type { DispatchHooks } from './types.ts'

type Connections = Pick<DispatchHooks, 'accounts' | 'nameOf'>

/** The shown name of an app or a connector. */
export function nameOf(id: string, hooks: Pick<DispatchHooks, 'nameOf'>): string {
  return hooks.nameOf(id) ?? upperFirst(id)
}

/**
 * The account that a call holds for a connector, from the one it named, if any. Throws when
 * that account isn’t there, and when the function’s own connector has several to choose from.
 */
export function accountsFor(
  fn: FunctionDef,
  named: string | undefined,
  hooks: Connections,
): Record<string, string> {
  const own = hooks.accounts?.(fn.app)
  if (named !== undefined) return namedAccount(own ? [fn.app] : (fn.needs ?? []), named, hooks)

  const [first] = own ?? []
  if (!own || first === undefined || own.length < 2 || accountInHand(fn.app)) return {}
  if (fn.account !== 'any') throw whichAccount(fn.app, own)
  return { [fn.app]: first }
}

/** The account that the current call holds for the function’s connector. */
export function accountOf({ app, needs = [] }: FunctionDef): string | undefined {
  return [app, ...needs].map(accountInHand).find(Boolean)
}

function namedAccount(connectors: string[], named: string, hooks: Connections) {
  const candidates = connectors.flatMap((id) => {
    const accounts = hooks.accounts?.(id)
    return accounts ? [{ id, accounts }] : []
  })
  const holder = candidates.find(({ accounts }) => accounts.includes(named))
  if (holder) return { [holder.id]: named }

  const [first] = candidates
  if (!first) return {}
  const name = nameOf(first.id, hooks)
  const fix = first.accounts.length
    ? `Its accounts: ${first.accounts.join(', ')}.`
    : `Connect ${name}, then ask again.`
  throw new TessaryError(`${name} has no account “${named}”.`, { fix, status: 400 })
}
