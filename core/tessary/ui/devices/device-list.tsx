import { count } from '#packages/contracts'
import { Btn, Card, Dot, Head, List, Row, when } from '#packages/ui'
import { DEVICES } from '../places.ts'
import type { TessaryView } from '../views.ts'
import { Awake } from './awake.tsx'
import { deviceName, kindWords, signedWords } from './device-words.ts'
import { ListTroubles } from './list-troubles.tsx'
import type { Device } from './views.ts'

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
            <DeviceRow device={{ ...device, on: true }} />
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

function DeviceRow({ device }: { device: Device }) {
  const { on, seen } = device
  return (
    <Row
      title={deviceName(device)}
      line={[kindWords(device), signedWords(device)].filter(Boolean).join(' · ')}
      note={
        on ? (
          <span className="tessary-dev-on">
            <Dot tone="ok" /> On
          </span>
        ) : seen === undefined ? (
          'Off'
        ) : (
          `Off, last on ${when(seen)}`
        )
      }
    />
  )
}

function times(n: number): string {
  return n === 1 ? 'once' : `${n} times`
}
