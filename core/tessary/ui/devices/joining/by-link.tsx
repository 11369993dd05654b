import { useState } from 'react'
import { Btn, Card, Failed, Field, usePress } from '#packages/ui'
import { pressesOf, useTessary } from '../../views.ts'

/** A link from the person’s other computer, or one for it. */
export function ByLink({ handle }: { handle: string }) {
  const press = pressesOf(useTessary())
  const { press: join, busy, problem } = usePress()
  const [link, setLink] = useState('')
  const paste = () => link.trim() && join(() => press(['join', 'paste'], { handle, link }))
  return (
    <Card title="From your other computer">
      <p className="tessary-quiet">
        There, open The Tessary, Devices, Add a device. Make a link and paste it here.
      </p>
      <div className="tessary-open">
        <Field
          value={link}
          placeholder="The link from your other computer"
          onChange={setLink}
          onEnter={paste}
        />
        <Btn on={!busy && link.trim() !== ''} onClick={paste}>
          Sign in
        </Btn>
      </div>
      <div className="tessary-row">
        <span className="tessary-quiet">Or the other way round:</span>
        <Btn kind="sm" on={!busy} onClick={() => join(() => press(['join', 'link'], { handle }))}>
          Make a link to paste there
        </Btn>
      </div>
      <Failed problem={problem} />
    </Card>
  )
}
