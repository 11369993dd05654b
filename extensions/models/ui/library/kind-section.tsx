import { useState } from 'react'
import { count } from '#packages/contracts'
import type { Section } from '#packages/models'
import { Btn, Label, List } from '#packages/ui'
import type { LibraryCard } from '../../engine/types.ts'
import { placeOfModel } from '../views.ts'
import { KINDS } from '../words.ts'
import { ModelRow } from './model-row.tsx'

/** The models of one kind. Those that nothing runs now are folded away. */
export function KindSection(props: {
  kind: Section
  cards: LibraryCard[]
  mostUsed: string[]
  /** Nothing is folded. */
  open: boolean
  go(route: string): void
}) {
  const { kind, cards, mostUsed, open, go } = props
  const [opened, setOpened] = useState(false)
  const { running = [], others = [] } = Object.groupBy(cards, ({ badges }) =>
    badges.length > 0 ? 'running' : 'others',
  )
  const rows = (of: LibraryCard[], label: string) => (
    <List label={label}>
      {of.map((card) => (
        <ModelRow
          key={card.id}
          card={card}
          mostUsed={mostUsed.includes(card.id)}
          onPick={() => go(placeOfModel(card.id))}
        />
      ))}
    </List>
  )
  return (
    <section className="models-kind">
      <Label
        aside={
          running.filter(({ price }) => price).length > 1 && (
            <Btn kind="quiet sm" onClick={() => go(`compare/${kind}`)}>
              Compare
            </Btn>
          )
        }
      >
        {KINDS[kind]}
      </Label>
      {running.length > 0 && rows(running, KINDS[kind])}
      {others.length > 0 &&
        (open ? (
          rows(others, `${KINDS[kind]} that run nowhere now`)
        ) : (
          <details
            className="models-gone"
            onToggle={(event) => setOpened(event.currentTarget.open)}
          >
            <summary>{`${count(others.length, running.length > 0 ? 'more model' : 'model')} that you could use`}</summary>
            {opened && rows(others, `${KINDS[kind]} that run nowhere now`)}
          </details>
        ))}
    </section>
  )
}
