import { useState } from 'react'
import type { ServiceEntry, ShownWay } from '#connectors/src'
import { count, type Problem } from '#packages/contracts'
import { Btn, Failed, Press, Pulse, request, Select, usePress } from '#packages/ui'
import { Bold } from '../bold.tsx'
import { fieldsOf, isWhole, pageOf } from './way-fields.ts'
import { Step } from './way-step.tsx'

/** One way to connect a service: its steps with what they ask for, and the press that tries it. */
export function WaySheet(props: {
  service: ServiceEntry
  way: ShownWay
  /** The account that is reconnected. */
  account?: string
  onLookAgain(): Promise<unknown>
  /** Why the last try failed. */
  problem?: Problem
  onPressed(services: ServiceEntry[]): void
  onStop(): Promise<void>
}) {
  const { service, way, account, onLookAgain, onPressed, onStop } = props
  const [values, setValues] = useState<string[]>([])
  const [picked, setPicked] = useState(way.accounts?.find(({ on }) => on)?.email)
  const { press, busy, problem } = usePress()
  const fields = fieldsOf(way)
  const waits = service.state === 'waiting'
  const ready = way.ready && !busy && !waits && isWhole(way, values)

  async function connect() {
    const keys = fields.map((_, at) => values[at] ?? '')
    // An address that is typed counts before the one that is picked.
    if (picked && !keys.at(-1)?.trim()) keys.splice(-1, 1, picked)
    const place = account ? `accounts/${encodeURIComponent(account)}/connect` : 'connect'
    onPressed(await request('POST', `/services/${service.id}/${place}`, { way: way.id, keys }))
  }
  const enter = () => ready && press(connect)

  return (
    <div className="settings-way">
      <p>
        {way.line} {way.minutes && `It takes about ${count(way.minutes, 'minute')}.`}
      </p>
      {way.accounts && way.accounts.length > 1 && (
        <Select
          label="Google account"
          value={picked ?? ''}
          options={way.accounts.map(({ email }) => ({ value: email, label: email }))}
          onChange={setPicked}
        />
      )}
      <ol>
        {way.steps.map((step) => {
          const at = fields.indexOf(step)
          return (
            <Step
              key={step.text}
              step={step}
              page={pageOf(step, way, values)}
              value={values[at]}
              onChange={(value) =>
                setValues(fields.map((_, n) => (n === at ? value : (values[n] ?? ''))))
              }
              onEnter={enter}
            />
          )
        })}
      </ol>
      <div className="settings-presses">
        {way.ready && (
          <Btn kind="go" on={ready} onClick={enter}>
            {way.start ?? 'Connect'}
          </Btn>
        )}
        {way.again && <Press label={way.again} onPress={onLookAgain} />}
        {way.why && <span>{way.why}</span>}
        {(busy || waits) && !service.qr && <Pulse>Asking {service.name}</Pulse>}
        {waits && !service.qr && <Press label="Stop" kind="quiet sm" onPress={onStop} />}
        {(!(busy || waits) || service.qr) && way.ready && way.check && (
          <span className="settings-quiet">{way.check}</span>
        )}
      </div>
      <Failed problem={problem ?? props.problem} />
      {way.notes?.map((note) => (
        <p key={note} className="settings-quiet">
          <Bold>{note}</Bold>
        </p>
      ))}
    </div>
  )
}
