import type { AccountsPage, CatalogueRow, ProviderRow } from '../../../engine/types.ts'
import { AccountLogo } from '../account-logo.tsx'
import { HelperList } from '../helpers/helper-list.tsx'
import { AddressForm } from './address-form.tsx'
import { CompanyKey } from './company-key.tsx'
import { ComputerModels } from './computer-models.tsx'
import { Connection } from './connection.tsx'
import { KeySteps } from './key-steps.tsx'

/** One provider of models: the connection to it, or how to make one. */
export function ProviderPage(props: {
  company: CatalogueRow
  /** Absent while it isn’t connected. */
  connection?: ProviderRow
  accounts: AccountsPage
  onLeave(): void
}) {
  const { company, connection, accounts, onLeave } = props
  const { id, kind, logo, line, connect } = company
  return (
    <div className="settings-page">
      <header className="settings-title">
        <AccountLogo id={logo} size={28} />
        <div>
          <h1>{connection?.name ?? company.name}</h1>
          <p>{line}</p>
        </div>
      </header>
      {connection && <Connection connection={connection} company={company} onLeave={onLeave} />}
      {!connection && kind === 'key' && (
        <section className="k-card settings-company">
          <CompanyKey company={company} main />
          <KeySteps connect={connect} open />
        </section>
      )}
      {!connection && kind === 'address' && (
        <section className="k-card settings-company">
          <AddressForm main looks={connect.address} onConnected={onLeave} />
        </section>
      )}
      {!connection && kind === 'mac' && <ComputerModels accounts={accounts} only={id} />}
      {kind === 'plan' && <HelperList accounts={accounts} only={id} />}
    </div>
  )
}
