import type { ServiceEntry } from '#connectors/src'
import { List, Pill, Row } from '#packages/ui'
import { AccountLogo } from '../account-logo.tsx'
import { serviceLine } from './service-words.ts'

/** Outside services as rows, each leading to its page. */
export function ServiceRows(props: {
  label: string
  services: ServiceEntry[]
  onPick(id: string): void
}) {
  return (
    <List label={props.label}>
      {props.services.map((service) => (
        <Row
          key={service.id}
          title={service.name}
          line={serviceLine(service)}
          mark={<AccountLogo id={service.id} />}
          note={noteOf(service)}
          onClick={() => props.onPick(service.id)}
        />
      ))}
    </List>
  )
}

function noteOf({ state, failed, accounts }: ServiceEntry) {
  if (state === 'waiting') return <Pill tone="warn">waiting</Pill>
  if (failed) return <Pill tone="bad">needs you</Pill>
  return accounts.length > 0 ? <Pill tone="ok">on</Pill> : undefined
}
