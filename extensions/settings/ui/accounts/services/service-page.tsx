import type { ServiceEntry } from '#connectors/src'
import { inWords } from '#packages/contracts'
import { useKnown, useRead } from '#packages/ui'
import { AccountLogo } from '../account-logo.tsx'
import { ServiceAccounts } from './service-accounts.tsx'

/** One outside service: its accounts, every way to connect it, and what is done with it. */
export function ServicePage({ service, onLeave }: { service: ServiceEntry; onLeave(): void }) {
  const { id, name, can, reads, note, accounts } = service
  // Once an account is connected or works again, the steps fold.
  const standing = accounts.map((account) => `${account.id} ${account.failed}`).join()
  return (
    <div className="settings-page">
      <header className="settings-title">
        <AccountLogo id={id} size={28} />
        <div>
          <h1>{name}</h1>
          <p>{can}</p>
        </div>
      </header>
      <ServiceAccounts key={standing} service={service} onLeave={onLeave} />
      <footer className="settings-quiet">
        <p>{reads}</p>
        {note && <p>{note}</p>}
        <UsedBy service={service} />
      </footer>
    </div>
  )
}

/** The workspaces that used it lately, else those that could. */
function UsedBy({ service }: { service: ServiceEntry }) {
  const { view: used } = useRead<Record<string, { app: string }[]>>('/settings/used')
  const extensions = useKnown()?.extensions ?? []
  const users = used?.[service.id]?.map(({ app }) => app)
  const names = extensions
    .filter(({ id }) => (users ?? service.for).includes(id))
    .map(({ name }) => name)
  if (!used || names.length === 0) return null
  return <p>{`${users ? 'Used by' : 'For'} ${inWords(names)}.`}</p>
}
