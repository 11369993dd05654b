import { present } from '#packages/contracts'
import { settings } from '../bound.ts'
import { agents } from '../helpers/rows.ts'
import type { AccountsPage, CatalogueRow } from '../types.ts'
import { connectors } from './own-connectors.ts'
import { providerRows } from './provider-rows.ts'

/** What Settings › Accounts shows. */
export async function accounts(): Promise<AccountsPage> {
  const [driven, own] = await Promise.all([agents(), connectors()])
  return {
    providers: await providerRows(driven),
    library: settings().e.models.library.all().length,
    catalogue: catalogueRows(),
    connectors: own,
  }
}

/** Every provider that can be connected. */
function catalogueRows(): CatalogueRow[] {
  const { providers } = settings().e.models
  return providers.defs().map((def): CatalogueRow => {
    const { id, name, logo, kind, role, way, tier, line, connect } = def
    // Any number of addresses can be connected.
    const connection = kind === 'address' ? undefined : providers.get(id)
    const missing = kind === 'mac' || kind === 'plan' ? 'missing' : null
    return present({
      id,
      name,
      logo,
      kind,
      role,
      way,
      tier,
      line,
      state: connection?.state ?? missing,
      listed: connection?.listed,
      connect,
    })
  })
}
