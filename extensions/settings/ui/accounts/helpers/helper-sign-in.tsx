import { useState } from 'react'
import { Btn, Code, Failed, Field, Pulse, request, usePress } from '#packages/ui'
import type { HelperRow, HelperSetup } from '../../../engine/types.ts'

/** What a coding helper’s sign-in needs from the person: a page, a code to type there or to bring back. */
export function HelperSignIn(props: {
  id: string
  setup?: HelperSetup
  onChange(helpers: HelperRow[]): void
}) {
  const { id, setup = {}, onChange } = props
  const { link, code, asks, sent } = setup
  const [answer, setAnswer] = useState('')
  const { press, busy, problem } = usePress()
  const ready = answer.trim() !== '' && !busy
  const send = () =>
    ready &&
    press(async () =>
      onChange(await request('POST', `/settings/helpers/${id}/code`, { code: answer })),
    )

  if (!link) return <Pulse>Asking for the sign-in page</Pulse>
  return (
    <div className="settings-under">
      <a className="k-btn sm" href={link} target="_blank" rel="noreferrer">
        Open the sign-in page
      </a>
      {code && <Code>{code}</Code>}
      {asks && !sent && (
        <div className="settings-key">
          <Field
            label="The code that the page shows"
            value={answer}
            onChange={setAnswer}
            onEnter={send}
          />
          <Btn on={ready} onClick={send}>
            Sign in
          </Btn>
        </div>
      )}
      {sent && <Pulse>Trying the code</Pulse>}
      <Failed problem={problem} />
    </div>
  )
}
