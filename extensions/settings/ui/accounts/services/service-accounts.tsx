import { useState } from 'react'
import type { ServiceEntry } from '#connectors/src'
import { Btn, Failed, Press, request, usePress } from '#packages/ui'
import { useServices } from '../views.ts'
import { AccountRows } from './account-rows.tsx'
import { SignIn } from './sign-in.tsx'
import { Ways } from './ways.tsx'

/** What a service is connected with, and the steps to connect an account or to reconnect one. */
export function ServiceAccounts(props: { service: ServiceEntry; onLeave(): void }) {
  const { service, onLeave } = props
  const { id, name, accounts, state, unfinished, said, notYet, url, qr, code } = service
  const { show } = useServices()
  const [connects, setConnects] = useState(accounts.length === 0)
  const [account, setAccount] = useState<{ id: string; way?: string }>()
  const [tried, setTried] = useState(false)
  const leaving = usePress()
  const press = async (what: string) => show(await request('POST', `/services/${id}/${what}`))

  if (notYet) return <p>{notYet}</p>
  const waits = state === 'waiting'
  const signsIn = waits && Boolean(url || qr || code)
  // An account that is refused again only stays as it was.
  const refused = !waits && (unfinished || (tried && account))
  const problem = refused
    ? said
      ? { line: said }
      : { line: `${name} didn’t accept it.`, fix: 'Look at what you gave, then try again.' }
    : undefined

  async function stop() {
    setTried(false)
    await press('cancel')
  }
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
      {waits && (signsIn || !connects) && (
        <SignIn service={service} onPressed={show} onStop={stop} />
      )}
      {connects ? (
        // What was typed is still there when the sign-in comes to nothing. A phone needs the steps.
        <div className="settings-ways" hidden={signsIn && !qr}>
          <Ways
            key={account?.id}
            service={service}
            account={account}
            problem={problem}
            onStop={stop}
            onPressed={(services) => {
              setTried(true)
              show(services)
            }}
          />
        </div>
      ) : (
        <Failed
          problem={leaving.problem ?? problem}
          fix={{ label: 'Lay it aside', onClick: () => leaving.press(() => press('dismiss')) }}
        />
      )}
      <div className="settings-presses">
        {state === 'not_connected' && (
          <Press
            label="Not now"
            kind="quiet"
            onPress={async () => {
              await press('not-now')
              onLeave()
            }}
          />
        )}
        {!waits && !connects && (
          <Btn onClick={() => setConnects(true)}>Connect another account</Btn>
        )}
      </div>
    </>
  )
}
