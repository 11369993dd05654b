import { useState } from 'react'
import { KeyPicture } from '#packages/parts/src/key-picture/index.ts'
import { Btn, Card, Failed, Field, Pulse, request, usePress, useRead } from '#packages/ui'
import type { LiteView } from '../../../engine/joining/ask-lite.ts'
import { changesPeople } from '../../views.ts'

const ENDED = {
  refused: 'Your phone said no.',
  'not-lite': 'That handle has a computer already: sign in from there.',
}

/** The handle was begun on a phone, which can let this computer in. */
export function ByPhone({ handle }: { handle: string }) {
  const { view, show } = useRead<LiteView>('/tessary/join/lite', changesPeople)
  const { press, busy, problem } = usePress()
  const [link, setLink] = useState('')
  const post = (path: string, body = {}) =>
    press(async () => show(await request<LiteView>('POST', `/tessary/join/lite${path}`, body)))
  const ask = () => post('', { handle, link })
  const state = view?.state
  return (
    <Card title="From your phone">
      {view?.state === 'asked' ? (
        <>
          <p className="tessary-plain">
            Open The Tessary on your phone and say yes to this computer. It shows this picture:
          </p>
          {view.key && <KeyPicture of={view.key} label="This computer’s picture" />}
          <Pulse>Waiting for your phone</Pulse>
          <div className="tessary-row">
            <Btn on={!busy} onClick={() => post('/stop')}>
              Stop
            </Btn>
          </div>
        </>
      ) : (
        <>
          {(state === 'refused' || state === 'not-lite') && (
            <p className="tessary-doubt" role="status">
              {ENDED[state]}
            </p>
          )}
          <Field
            label="The link that your phone shows, if it shows one"
            value={link}
            line="On your phone it stands under Add a work device."
            onChange={setLink}
            onEnter={ask}
          />
          <div className="tessary-row">
            <Btn on={!busy} onClick={ask}>
              Ask your phone
            </Btn>
          </div>
        </>
      )}
      <Failed problem={problem} />
    </Card>
  )
}
