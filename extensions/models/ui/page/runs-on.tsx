import { count, usd } from '#packages/contracts'
import { go, Label, List, Logo, Row } from '#packages/ui'
import type { ModelPage } from '../../engine/types.ts'

/** Each place that runs the model, and its month there. */
export function RunsOn({ runs }: Pick<ModelPage, 'runs'>) {
  if (runs.length === 0) return
  return (
    <section>
      <Label>Runs on</Label>
      <List label="Runs on">
        {runs.map(({ id, name, logo, kind, how, month }) => (
          <Row
            key={id}
            title={name}
            line={how}
            mark={<Logo id={logo} />}
            note={monthThere(month)}
            onClick={
              kind === 'mac'
                ? undefined
                : () => go(`#/settings/accounts/add/${encodeURIComponent(id)}`)
            }
          />
        ))}
      </List>
    </section>
  )
}

function monthThere({ usd: spent, runs }: { usd: number; runs: number }) {
  if (runs === 0) return 'not this month'
  return spent > 0 ? `${count(runs, 'run')}, ${usd(spent)}` : count(runs, 'run')
}
