import './devices/devices.css'
import './tessary.css'
import { Btn, Empty, Loaded, type OwnScreenProps, partsOf } from '#packages/ui'
import { DevicesStage } from './devices/index.tsx'
import { AddPage } from './people/add-page.tsx'
import { NewGroup } from './people/new-group.tsx'
import { ADD, DEVICES, HOME, NEW_GROUP, tabAt } from './places.ts'
import { Start } from './start/start.tsx'
import { TabPage } from './tabs/tab-page.tsx'
import { type TessaryView, useTessary } from './views.ts'
import { isPlot } from './water/flat.ts'
import { WaterPage } from './water/water-page.tsx'

export { TessaryShelf as Shelf } from './shelf/tessary-shelf.tsx'
export { TessarySide as Side } from './side/tessary-side.tsx'

/**
 * The water with everybody on it, a person or group ("friend/ada"), a way to more people ("add",
 * "new-group"), or what `devices/` shows. Without a handle it begins with taking one.
 */
export default function Tessary({ route, go }: OwnScreenProps) {
  const reading = useTessary()
  return (
    <Loaded reading={reading} doing="Opening The Tessary">
      {(view) => <PageAt view={view} parts={partsOf(route)} go={go} />}
    </Loaded>
  )
}

function PageAt(props: { view: TessaryView; parts: string[]; go(route: string): void }) {
  const { view, parts, go } = props
  const [page = HOME, ...rest] = parts
  if (page === DEVICES) return <DevicesStage parts={rest} view={view} go={go} />
  if (view.handle === null) return <Start />
  if (page === HOME) return <WaterPage view={view} go={go} />
  if (page === ADD) return <AddPage view={view} plot={plotIn(rest)} go={go} />
  if (page === NEW_GROUP) return <NewGroup view={view} go={go} />
  const tab = tabAt(parts)
  if (tab) return <TabPage key={tab} tab={tab} view={view} go={go} />
  return (
    <Empty title="There is nothing at this place.">
      <Btn onClick={() => go(HOME)}>See your people</Btn>
    </Empty>
  )
}

/** "add/3" makes an invite from that place on the water. */
function plotIn([typed]: string[]): number | undefined {
  const plot = Number(typed)
  return isPlot(plot) ? plot : undefined
}
