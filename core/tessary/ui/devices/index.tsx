import { Btn, Dot, Empty, Label, List, Row } from '#packages/ui'
import { DEVICES } from '../places.ts'
import type { TessaryView } from '../views.ts'
import { BackupsPage } from './backups/backups-page.tsx'
import { DeviceList } from './device-list.tsx'
import { PairingPage } from './pairing/pairing-page.tsx'
import { Passing } from './passing/passing.tsx'
import { RecoveryPage } from './recovery/recovery-page.tsx'

export { JoinOwn } from './joining/join-own.tsx'

/** A page at "devices/…": `parts` is what follows. */
export function DevicesStage(props: {
  parts: string[]
  view: TessaryView
  go(route: string): void
}) {
  const { parts, view, go } = props
  const [page] = parts
  if (page === undefined) return <DeviceList view={view} go={go} />
  if (view.handle !== null) {
    if (page === 'add') return <PairingPage view={view} go={go} />
    if (page === 'recovery') return <RecoveryPage view={view} />
    if (page === 'backups') return <BackupsPage view={view} />
  }
  return (
    <Empty title="There is nothing at this place.">
      <Btn onClick={() => go(DEVICES)}>See your devices</Btn>
    </Empty>
  )
}

/** The rows of the person’s devices at the foot of the Shelf. */
export function DevicesRows(props: { route: string; view: TessaryView; go(route: string): void }) {
  const { route, view, go } = props
  const { phones, macs } = view
  const on = [...phones, ...macs].filter((device) => device.on).length
  return (
    <>
      <Label>Yours</Label>
      <List label="Yours">
        <Row
          title="Devices"
          note={
            <span className="tessary-dev-count">
              {on > 0 && <Dot tone="ok" />} {1 + phones.length + macs.length}
            </span>
          }
          on={route.startsWith(DEVICES)}
          onClick={() => go(DEVICES)}
        />
      </List>
    </>
  )
}

/** Beside a page at "devices/…"; nothing folds the column. */
export function DevicesSide({ parts, view }: { parts: string[]; view: TessaryView }) {
  return parts.length === 0 && view.handle !== null && <Passing view={view} />
}
