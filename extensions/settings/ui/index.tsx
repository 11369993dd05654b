import './settings.css'
import { TESSARY_THEME } from '#packages/contracts'
import { Btn, Empty, List, type OwnScreenProps, partsOf, Row } from '#packages/ui'
import { PAGES, pageAt } from './pages.ts'
import { ThemeAsks } from './themes/asks/index.tsx'

/** One page of Settings. Its address begins with its id: "accounts/add/models". */
export default function Settings({ route, go }: OwnScreenProps) {
  const [id, ...parts] = partsOf(route)
  const page = pageAt(id)
  if (page) return <page.Page parts={parts} go={go} />
  return (
    <Empty title="There is nothing at this place yet.">
      <Btn onClick={() => go('')}>Go to Accounts</Btn>
    </Empty>
  )
}

export function Shelf({ route, go }: OwnScreenProps) {
  const current = pageAt(partsOf(route)[0])
  return (
    <List label="Pages">
      {PAGES.map((page) => (
        <Row
          key={page.id}
          title={page.title}
          on={page === current}
          note={page.Note && <page.Note />}
          onClick={() => go(page.id)}
        />
      ))}
    </List>
  )
}

/** Beside a theme, where it is changed by asking. */
export function Side({ route }: OwnScreenProps) {
  const [page, theme] = partsOf(route)
  return page === 'themes' && theme && theme !== TESSARY_THEME.id ? (
    <ThemeAsks key={theme} id={theme} />
  ) : null
}
