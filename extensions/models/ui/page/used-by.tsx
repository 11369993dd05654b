import { Label, List, Logo, Row } from '#packages/ui'
import type { UsedByRow } from '../../engine/types.ts'

/** The kinds of work that the model does unless another is picked. */
export function UsedBy({ rows, onPick }: { rows: UsedByRow[]; onPick(): void }) {
  if (rows.length === 0) return
  return (
    <section>
      <Label>Does this work</Label>
      <List label="Does this work">
        {rows.map(({ app, role, label, through, price }) => (
          <Row
            key={`${app} ${role}`}
            title={label}
            line={`Through ${through.name}`}
            mark={<Logo id={through.logo} />}
            note={price}
            onClick={onPick}
          />
        ))}
      </List>
    </section>
  )
}
