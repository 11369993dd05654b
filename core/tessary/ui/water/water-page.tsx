import { List, Row } from '#packages/ui'
import { talksOf } from '../people/talks.ts'
import { placeOfTab } from '../places.ts'
import type { TessaryView } from '../views.ts'

/** Everybody on the person’s water. */
export function WaterPage({ view, go }: { view: TessaryView; go(route: string): void }) {
  return (
    <div className="tessary-page">
      <List label="Your people">
        {talksOf(view).map(({ tab, name, line }) => (
          <Row key={tab} title={name} line={line} onClick={() => go(placeOfTab(tab))} />
        ))}
      </List>
    </div>
  )
}
