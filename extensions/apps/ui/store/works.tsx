import { go, Label, List, Logo, MARKS, Mark, Pill, Row, routeOf, useKnown } from '#packages/ui'
import type { WorksItem } from '../../engine/types/store.ts'

/** What an extension works with, and what of that it can’t do without. */
export function Works({ works }: { works: WorksItem[] }) {
  const here = useKnown()
  if (works.length === 0) return
  const nameOf = ({ id, kind }: WorksItem) => {
    if (kind === 'thing') return undefined
    return here?.connectors.find((one) => one.id === id)?.name ?? here?.logos[id]?.name ?? id
  }
  return (
    <section>
      <Label>What it works with</Label>
      <List label="What it works with">
        {works.map((item) => {
          const { id, kind, use } = item
          const name = nameOf(item)
          return (
            <Row
              key={id}
              title={name ?? use ?? id}
              line={name && use}
              mark={
                kind === 'thing' ? (
                  <Mark mark={MARKS.CHECK} size={20} />
                ) : (
                  <Logo id={id} size={20} />
                )
              }
              note={kind === 'thing' ? undefined : <Need item={item} />}
              onClick={kind === 'thing' ? undefined : () => go(accountOf(item))}
            />
          )
        })}
      </List>
    </section>
  )
}

const NEEDS = { needs: 'Needed', one: 'One of these is enough', optional: 'If you like' }

function Need({ item: { need, state } }: { item: WorksItem }) {
  if (state === 'not_installed') return <Pill>Not on this computer</Pill>
  return NEEDS[need]
}

/** Where it is connected. */
function accountOf({ id, kind }: WorksItem) {
  const page = kind === 'connector' ? routeOf(id, 'connect') : routeOf('add', id)
  return `#/settings/accounts/${page}`
}
