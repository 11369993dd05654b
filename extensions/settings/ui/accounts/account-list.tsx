import { Loaded, routeOf } from '#packages/ui'
import { HelperSection } from './helpers/helper-section.tsx'
import { ModelSection } from './models/model-section.tsx'
import { OwnSection } from './own/own-section.tsx'
import { ServiceSection } from './services/service-section.tsx'
import { useAccounts, useServices } from './views.ts'

/** All that is connected, and all that can be. */
export function AccountList({ go }: { go(route: string): void }) {
  const accounts = useAccounts()
  const services = useServices()
  const pickModels = (id: string) => go(`accounts/${routeOf('add', id)}`)
  return (
    <div className="settings-page">
      <Loaded reading={accounts} doing="Reading your accounts">
        {(page) => (
          <>
            <ModelSection page={page} onPick={pickModels} />
            <HelperSection page={page} onPick={pickModels} />
          </>
        )}
      </Loaded>
      <Loaded reading={services} doing="Reading your services">
        {(list) => (
          <ServiceSection
            services={list}
            onPick={(id) => go(`accounts/${routeOf(id, 'connect')}`)}
            onChange={services.show}
          >
            {accounts.view && <OwnSection page={accounts.view} go={go} />}
          </ServiceSection>
        )}
      </Loaded>
    </div>
  )
}
