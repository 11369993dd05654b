import { AsyncLocalStorage } from 'node:async_hooks'
import { TessaryError } from '#packages/contracts'

const accountsInHand = new AsyncLocalStorage<ReadonlyMap<string, string>>()

/**
 * Holds an account for each named connector while `work` runs, and for everything that it
 * awaits or calls. What is held around it stays held.
 */
export function inAccounts<T>(accounts: Record<string, string>, work: () => T): T {
  return accountsInHand.run(
    new Map([...(accountsInHand.getStore() ?? []), ...Object.entries(accounts)]),
    work,
  )
}

export function inAccount<T>(connector: string, account: string, work: () => T): T {
  return inAccounts({ [connector]: account }, work)
}

/** The account that the current call runs with. */
export function accountInHand(connector: string): string | undefined {
  return accountsInHand.getStore()?.get(connector)
}

export function whichAccount(connector: string, accounts: string[]): TessaryError {
  return new TessaryError(`Which account? ${connector}: ${accounts.join(', ')}`, {
    fix: 'Name the account (account: …), then ask again.',
    status: 403,
  })
}

/** For work that a call only sets off: it holds none of the call’s accounts. */
export function outsideAccounts<T>(work: () => T): T {
  return accountsInHand.run(new Map(), work)
}
