import { useState } from 'react'
import type { ServiceEntry } from '#connectors/src'
import { Btn, List, Pill, Row, when } from '#packages/ui'
import { Disconnect } from './disconnect.tsx'
import { accountLine } from './service-words.ts'

type Account = ServiceEntry['accounts'][number]

/** The accounts that a service is connected with. */
export function AccountRows(props: {
  service: ServiceEntry
  onReconnect(account: Account): void
  onPressed(services: ServiceEntry[]): void
}) {
  const { service, onReconnect, onPressed } = props
  const [leaving, setLeaving] = useState<Account>()
  return (
    <section className="k-card">
      <List label="Accounts">
        {service.accounts.map((account) => {
          const fromComputer = account.way === 'env'
          return (
            <Row
              key={account.id}
              title={account.who}
              line={accountLine(account)}
              note={
                account.failed ? (
                  <Pill tone="bad">needs you</Pill>
                ) : (
                  `connected ${when(account.since)}`
                )
              }
              aside={
                <>
                  {account.failed && !fromComputer && (
                    <Btn kind="sm" onClick={() => onReconnect(account)}>
                      Reconnect
                    </Btn>
                  )}
                  <Btn kind="quiet sm" onClick={() => setLeaving(account)}>
                    Disconnect
                  </Btn>
                </>
              }
            />
          )
        })}
      </List>
      {leaving && (
        <Disconnect
          service={service}
          account={leaving}
          onClose={() => setLeaving(undefined)}
          onPressed={onPressed}
        />
      )}
    </section>
  )
}
