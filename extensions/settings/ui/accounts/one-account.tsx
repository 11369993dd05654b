import type { ServiceEntry } from '#connectors/src'
import { Btn, Empty, Loaded } from '#packages/ui'
import type { AccountsPage } from '../../engine/types.ts'
import { ProviderPage } from './models/provider-page.tsx'
import { ServicePage } from './services/service-page.tsx'
import { useAccounts, useServices } from './views.ts'

interface Which {
  id: string
  /** One id may be both, as Hugging Face’s: then the models are meant, not the service. */
  models: boolean
  onLeave(): void
}

/** The page of one account, whatever it is of. */
export function OneAccount(props: Which) {
  const accounts = useAccounts()
  const services = useServices()
  return (
    <Loaded reading={accounts} doing="Reading your accounts">
      {(page) => (
        <Loaded reading={services} doing="Reading your accounts">
          {(list) => <Account page={page} services={list} {...props} />}
        </Loaded>
      )}
    </Loaded>
  )
}

function Account(props: Which & { page: AccountsPage; services: ServiceEntry[] }) {
  const { page, services, id, models, onLeave } = props
  const connection = page.providers.find((one) => one.id === id)
  const company = page.catalogue.find((one) => one.id === (connection?.provider ?? id))
  const service = services.find((one) => one.id === id)
  if (service && !(models && company)) return <ServicePage service={service} onLeave={onLeave} />
  if (company) {
    return (
      <ProviderPage company={company} connection={connection} accounts={page} onLeave={onLeave} />
    )
  }
  return (
    <Empty title="There is no such account.">
      <Btn onClick={onLeave}>See all accounts</Btn>
    </Empty>
  )
}
