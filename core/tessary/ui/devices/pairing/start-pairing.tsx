import { useState } from 'react'
import { Btn, Card, Field } from '#packages/ui'
import type { PressPairing } from './words.ts'

/** The ways in which a new device comes. */
export function StartPairing({ pair, busy }: { pair: PressPairing; busy: boolean }) {
  const [link, setLink] = useState('')
  const paste = () => link.trim() && pair('paste', { link })
  return (
    <>
      <Card title="A phone, tablet or browser">
        <p className="tessary-quiet">It scans a square, or you type six digits on it.</p>
        <div className="tessary-row">
          <Btn kind="go" on={!busy} onClick={() => pair('start')}>
            Add a phone
          </Btn>
        </div>
      </Card>
      <Card title="Another computer">
        <p className="tessary-quiet">
          Make a link here and paste it there, where The Tessary asks for your handle.
        </p>
        <div className="tessary-row">
          <Btn on={!busy} onClick={() => pair('computer')}>
            Make a link
          </Btn>
        </div>
        <p className="tessary-quiet">Or does the new computer show a link itself?</p>
        <div className="tessary-open">
          <Field
            value={link}
            placeholder="The new computer’s link"
            onChange={setLink}
            onEnter={paste}
          />
          <Btn on={!busy && link.trim() !== ''} onClick={paste}>
            Use it
          </Btn>
        </div>
      </Card>
    </>
  )
}
