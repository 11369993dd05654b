import { count } from '#packages/contracts'
import { Btn, Card, Head, List } from '#packages/ui'
import { DEVICES } from '../places.ts'
import type { TessaryView } from '../views.ts'
import { Awake } from './awake.tsx'
import { DeviceRow } from './device-row.tsx'
import { ListTroubles } from './list-troubles.tsx'
import { Safety } from './safety.tsx'

/** The person’s phones and computers, and which are on. */
export function DeviceList({ view, go }: { view: TessaryView; go(route: string): void }) {
  const { device, phones, macs, handle, connected, chain } = view
  const others = [...macs, ...phones]
  return (
    <div className="tessary-page">
      <Head title="Your devices">{handle !== null && (connected ? 'Connected' : 'Offline')}</Head>
      <ListTroubles view={view} />
      {device && (
        <Card title="This computer">
          <List label="This computer">
            <DeviceRow device={device} isHere />
          </List>
          {handle !== null && <Awake awake={view.awake} />}
        </Card>
      )}
      <Card
        title="Your other devices"
        aside={
          handle !== null && (
            <Btn kind="sm" onClick={() => go(`${DEVICES}/add`)}>
              Add a device
            </Btn>
          )
        }
      >
        {others.length > 0 ? (
          <List label="Your other devices">
            {others.map((other) => (
              <DeviceRow key={other.id} device={other} />
            ))}
          </List>
        ) : (
          <p className="tessary-quiet">
            {handle === null
              ? 'Once you have a handle, your phones and other computers stand here.'
              : 'None yet.'}
          </p>
        )}
      </Card>
      {handle !== null && <Safety view={view} go={go} />}
      {chain && (
        <p className="tessary-quiet">
          Your devices stand on one signed list, changed {times(chain.v - 1)} so far. Only what is
          on it can read your messages.
          {chain.heads > 0 && ` ${count(chain.heads, 'message')} told of a change to it.`}
        </p>
      )}
    </div>
  )
}

function times(n: number): string {
  return n === 1 ? 'once' : `${n} times`
}
