import { count } from '#packages/contracts'
import { List, Press, Row } from '#packages/ui'
import type { AccountsPage, CatalogueRow } from '../../../engine/types.ts'
import { AccountLogo } from '../account-logo.tsx'
import { pressSettings } from '../press-settings.ts'

/** The model programs on this computer: what they have, and where to get one. */
export function ComputerModels(props: {
  accounts: AccountsPage
  only?: string
  /** Leads to a program’s own page, once it is connected. */
  onPick?(id: string): void
}) {
  const { accounts, only, onPick } = props
  const programs = accounts.catalogue.filter(
    ({ id, kind, state, connect }) =>
      kind === 'mac' && (only ? id === only : state !== 'missing' || connect.install),
  )
  return (
    <List label="On this computer">
      {programs.map((program) => {
        const connection = accounts.providers.find(({ id }) => id === program.id)
        return (
          <Row
            key={program.id}
            title={program.name}
            mark={<AccountLogo id={program.logo} />}
            line={programLine(program, connection?.runs)}
            onClick={connection && onPick && (() => onPick(program.id))}
            aside={<ProgramPress program={program} unused={connection?.runs === 0} />}
          />
        )
      })}
    </List>
  )
}

function programLine({ state, listed = 0 }: CatalogueRow, runs = 0) {
  if (state === 'missing') return 'Not on this computer'
  if (state === 'off') return 'You turned it off'
  if (state === 'failed') return 'It doesn’t answer'
  return runs > 0 ? `Runs ${count(runs, 'model')}, free` : `Has ${count(listed, 'model')}`
}

/** `unused`: the library has none of its models. */
function ProgramPress({ program, unused }: { program: CatalogueRow; unused: boolean }) {
  const { id, name, state, listed = 0, connect } = program
  if (state === 'missing') {
    return (
      <a className="k-btn sm" href={connect.install} target="_blank" rel="noreferrer">
        Get {name}
      </a>
    )
  }
  const label = { off: 'Turn on', failed: 'Try again', connected: 'Use its models' }[state ?? 'off']
  if (state === 'connected' && !(unused && listed > 0)) return null
  const route = state === 'connected' ? 'models' : 'turn-on'
  return <Press label={label} kind="sm" onPress={() => pressSettings(`providers/${id}/${route}`)} />
}
