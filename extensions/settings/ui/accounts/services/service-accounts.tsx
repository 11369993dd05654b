import { useState } from 'react'
import type { ServiceEntry } from '#connectors/src'
import { Btn, Failed, Press, request } from '#packages/ui'
import { useServices } from '../views.ts'
import { AccountRows } from './account-rows.tsx'
import { SignIn } from './sign-in.tsx'
import { Ways } from './ways.tsx'

/** What a service is connected with, and the steps to connect an account or to reconnect one. */
export function ServiceAccounts(props: { service: ServiceEntry; onLeave(): void }) {
  const { service, onLeave } = props
  const { id, name, accounts, state, unfinished, said, notYet } = service
  const { show } = useServices()
  const [connects, setConnects] = useState(accounts.length === 0)
  const [account, setAccount] = useState<{ id: string; way?: string }>()
  const press = async (what: string) => show(await request('POST', `/services/${id}/${what}`))

  if (notYet) return <p>{notYet}</p>
  return (
    <>
      {accounts.length > 0 && (
        <AccountRows
          service={service}
          onPressed={show}
          onReconnect={(failed) => {
            setAccount(failed)
            setConnects(true)
          }}
        />
      )}
      {unfinished && state !== 'waiting' && (
        <Failed
          problem={{
            line: said ?? `${name} doesn’t take this.`,
            fix: 'Look at what you gave it, then try again.',
          }}
          fix={
            connects ? undefined : { label: 'Lay it aside', onClick: () => void press('dismiss') }
          }
        />
      )}
      {state === 'waiting' && <SignIn service={service} onPressed={show} />}
      {state !== 'waiting' && connects && (
        <Ways key={account?.id} service={service} account={account} onPressed={show} />
      )}
      {state === 'not_connected' && (
        <div className="settings-presses">
          <Press
            label="Not now"
            kind="quiet"
            onPress={async () => {
              await press('not-now')
              onLeave()
            }}
          />
        </div>
      )}
      {state !== 'waiting' && !connects && (
        <div className="settings-presses">
          <Btn onClick={() => setConnects(true)}>Connect another account</Btn>
        </div>
      )}
    </>
  )
}
