import type { ServiceEntry } from '#connectors/src'
import type { EngineEvent } from '#packages/contracts'
import { type Reading, useRead } from '#packages/ui'
import type { AccountsPage } from '../../engine/types.ts'

/* What the pages of Accounts read, and what each of them hears. */

/** Something was connected, failed or went. */
export function changesAccounts(event: EngineEvent): boolean {
  if (event.kind !== 'app') return false
  const { app, what } = event
  return app === 'models' || app === 'services' || (app === 'settings' && what === 'accounts')
}

export function useAccounts(): Reading<AccountsPage> {
  return useRead('/settings/accounts', changesAccounts)
}

/** The outside services, each with its accounts. */
export function useServices(): Reading<ServiceEntry[]> {
  return useRead('/services', (event) => event.kind === 'app' && event.app === 'services')
}
