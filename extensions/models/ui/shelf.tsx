import {
  Label,
  List,
  Loaded,
  Logo,
  MARKS,
  Mark,
  type OwnScreenProps,
  partsOf,
  Row,
  routeOf,
} from '#packages/ui'
import type { LibraryView } from '../engine/types.ts'
import { moneyLeft } from './month/money-words.ts'
import { useLibrary } from './views.ts'
import { isKind, KINDS } from './words.ts'

const PAGES = [
  { id: 'add', title: 'Add a model', mark: MARKS.PLUS },
  { id: 'who', title: 'Who does the work', mark: MARKS.accounts },
  { id: 'month', title: 'This month', mark: MARKS.spending },
  { id: 'here', title: 'On this computer', mark: MARKS.COMPUTE },
]

/** The pages of Models, and the library by kind and by where its models run. */
export function ModelsShelf({ route, go }: OwnScreenProps) {
  const [first = '', second] = partsOf(route)
  const reading = useLibrary()
  return (
    <>
      <List label="Pages">
        {PAGES.map(({ id, title, mark }) => (
          <Row
            key={id}
            title={title}
            mark={<Mark mark={mark} size={14} />}
            on={id === first}
            onClick={() => go(id)}
          />
        ))}
      </List>
      <Loaded reading={reading} doing="Reading your models">
        {(library) => (
          <LibraryRows library={library} on={routeOf(first, ...(second ? [second] : []))} go={go} />
        )}
      </Loaded>
    </>
  )
}

function LibraryRows(props: { library: LibraryView; on: string; go(route: string): void }) {
  const { library, on, go } = props
  const { models, places } = library
  const kinds = Map.groupBy(models, ({ section }) => section)
  return (
    <>
      <Label>Library</Label>
      <List label="Library">
        <Row title="All models" count={models.length} on={on === ''} onClick={() => go('')} />
        {[...kinds].map(([kind, cards]) => (
          <Row
            key={kind}
            title={isKind(kind) ? KINDS[kind] : kind}
            count={cards.length}
            on={on === routeOf('kind', kind)}
            onClick={() => go(routeOf('kind', kind))}
          />
        ))}
      </List>
      <Label>Where they run</Label>
      <List label="Where they run">
        {places.map(({ id, kind, name, marks, money, failed }) => (
          <Row
            key={id}
            title={kind === 'nothing' ? 'Nowhere now' : name}
            line={failed ?? (money?.kind === 'units' ? moneyLeft(money) : undefined)}
            mark={
              marks[0] ? (
                <Logo id={marks[0].logo} size={14} />
              ) : (
                <Mark mark={MARKS.about} size={14} />
              )
            }
            note={money?.kind === 'left' ? moneyLeft(money) : undefined}
            on={on === routeOf('at', id)}
            onClick={() => go(routeOf('at', id))}
          />
        ))}
      </List>
    </>
  )
}
