import { count } from '#packages/contracts'
import { go, Label, List, Logo, Row } from '#packages/ui'
import type { RunDetail } from '../../engine/types.ts'
import { useNameOf } from '../views.ts'

/** What the run made, and where the first of it is. */
export function Made({ detail }: { detail: RunDetail }) {
  const { made, where } = detail
  const nameOf = useNameOf()
  if (made.length === 0) return
  return (
    <section>
      <Label>What it made</Label>
      <List label="What it made">
        {made.map(({ kind, n, name, app }, at) => (
          <Row
            key={`${app} ${kind}`}
            title={name ?? count(n, kind)}
            line={`${name ? count(n, kind) : nameOf(app)}`}
            mark={<Logo id={app} />}
            note={at === 0 && where.open ? 'Open' : undefined}
            onClick={at === 0 && where.open ? () => go(where.open) : undefined}
          />
        ))}
      </List>
    </section>
  )
}
