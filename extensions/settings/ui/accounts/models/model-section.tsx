import { count } from '#packages/contracts'
import { Label, List, Pill, Row } from '#packages/ui'
import type { AccountsPage } from '../../../engine/types.ts'
import { AccountLogo } from '../account-logo.tsx'
import { ComputerModels } from './computer-models.tsx'
import { moneyLeft, providerLine } from './provider-words.ts'

/** Where the person’s models run, and where others could. */
export function ModelSection(props: { page: AccountsPage; onPick(id: string): void }) {
  const { page, onPick } = props
  const { providers, catalogue, library } = page
  const connections = providers.filter(({ kind }) => kind === 'key' || kind === 'address')
  const companies = catalogue.filter(
    ({ id, kind }) =>
      kind === 'address' || (kind === 'key' && !connections.some((one) => one.id === id)),
  )
  return (
    <section>
      <Label aside={`${count(library, 'model')} in your library`}>Models</Label>
      <List label="Models">
        {connections.map((connection) => (
          <Row
            key={connection.id}
            title={connection.name}
            line={providerLine(connection)}
            mark={<AccountLogo id={connection.logo} />}
            note={
              connection.state === 'failed' ? (
                <Pill tone="bad">needs you</Pill>
              ) : (
                moneyLeft(connection)
              )
            }
            onClick={() => onPick(connection.id)}
          />
        ))}
      </List>
      <div className="settings-grid">
        <List label="Connect models">
          {companies.map(({ id, name, line, logo }) => (
            <Row
              key={id}
              title={name}
              line={line}
              mark={<AccountLogo id={logo} />}
              note="Connect"
              onClick={() => onPick(id)}
            />
          ))}
        </List>
      </div>
      <Label>On this computer</Label>
      <ComputerModels accounts={page} onPick={onPick} />
    </section>
  )
}
