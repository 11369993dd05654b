import { useState } from 'react'
import type { ServiceEntry, ShownWay } from '#connectors/src'
import { Btn, Code, Failed, Press, Pulse, request, usePress, useRead } from '#packages/ui'
import { Step } from './way-step.tsx'

/** A sign-in under way: what the person does meanwhile, on a page or with their phone. */
export function SignIn(props: {
  service: ServiceEntry
  onPressed(services: ServiceEntry[]): void
  onStop(): Promise<void>
}) {
  const { service, onPressed, onStop } = props
  const { id, name, way: wayId, code, url, qr, again } = service
  const { view: ways } = useRead<ShownWay[]>(`/services/${id}/ways`)
  const last = ways?.find((way) => way.id === wayId)?.then
  const [answer, setAnswer] = useState('')
  const { press, busy, problem } = usePress()
  const ready = answer.trim() !== '' && !busy
  const send = () =>
    ready &&
    press(async () => {
      // biome-ignore lint/suspicious/noThenProperty: the code that follows is called so
      const body = { way: wayId, account: again, then: answer.trim() }
      onPressed(await request('POST', `/services/${id}/connect`, body))
    })

  return (
    <div className="settings-way">
      <Pulse>{url || qr ? `Waiting for ${name}` : `Asking ${name}`}</Pulse>
      {qr && <img className="settings-qr" src={qr} alt={`The code to scan with ${name}`} />}
      {code && (
        <div>
          <p>Type this code on its page:</p>
          <Code>{code}</Code>
        </div>
      )}
      {url && (
        <a className="k-btn" href={url} target="_blank" rel="noreferrer">
          Open {name}
        </a>
      )}
      {last && (
        <ol>
          <Step step={last} value={answer} onChange={setAnswer} onEnter={send} />
        </ol>
      )}
      <div className="settings-presses">
        {last && (
          <Btn kind="go" on={ready} onClick={send}>
            Connect
          </Btn>
        )}
        <Press label="Stop" kind="quiet" onPress={onStop} />
      </div>
      <Failed problem={problem} />
    </div>
  )
}
