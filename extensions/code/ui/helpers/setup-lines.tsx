import { useState } from 'react'
import { sizeWords } from '#packages/contracts'
import type { SetupJob } from '#packages/helpers'
import { Btn, Failed, Field, Press, Pulse, usePress } from '#packages/ui'

const DOING = { get: 'Getting', update: 'Updating', 'sign-in': 'Signing in to' }

/** A helper on its way, line by line; where it asks for the code that its page shows, a field for it. */
export function SetupLines(props: {
  name: string
  setup: SetupJob
  post(what: string, body?: object): Promise<void>
}) {
  const { name, setup, post } = props
  const { doing, what, lines, ended, failed, link, code, asks, sent, said, bytes } = setup
  const [answer, setAnswer] = useState('')
  const { press, busy, problem } = usePress()

  async function sendCode() {
    await post('code', { code: answer.trim() })
    setAnswer('')
  }
  const send = () => answer.trim() && press(sendCode)
  return (
    <div className="code-setup">
      {doing && (
        <Pulse>
          {DOING[what]} {name}
        </Pulse>
      )}
      {doing && link && (
        <Btn kind="go sm" onClick={() => window.open(link, '_blank', 'noreferrer')}>
          Open its page
        </Btn>
      )}
      {doing && code && (
        <p>
          Type this code there: <b className="code-code">{code}</b>
        </p>
      )}
      {doing && asks && (
        <div className="code-place">
          <Field
            label="The code that its page shows"
            value={answer}
            onChange={setAnswer}
            onEnter={send}
          />
          <Btn on={!busy && answer.trim() !== ''} onClick={send}>
            Send
          </Btn>
        </div>
      )}
      {doing && sent && <Pulse>Checking the code</Pulse>}
      {lines.length > 0 && <pre>{lines.join('\n')}</pre>}
      {ended === 'stopped' && <p>Stopped.</p>}
      {said && <p>{said}</p>}
      {bytes && <small>It takes {sizeWords(bytes)}.</small>}
      <Failed problem={problem ?? failed} />
      {doing && <Press kind="sm" label="Cancel" onPress={() => post('cancel')} />}
    </div>
  )
}
