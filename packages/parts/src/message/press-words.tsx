import { useState } from 'react'
import { Btn, Dialog, Failed, Field, usePress } from '#packages/ui'

/** A press that needs words of the person, such as a mail’s text, before it does anything. */
export function PressWords(props: {
  label: string
  /** What the sheet’s own press is called. */
  act?: string
  /** Each by the name under which it is sent. */
  fields: readonly { name: string; label: string; long?: boolean; free?: boolean; line?: string }[]
  onSend(words: Record<string, string>): Promise<unknown>
}) {
  const { label, act = 'Send', fields, onSend } = props
  const [open, setOpen] = useState(false)
  const [words, setWords] = useState<Record<string, string>>({})
  const { press, busy, problem } = usePress()
  const isWhole = fields.every(({ name, free }) => free || words[name]?.trim())

  async function send() {
    const filled = Object.entries(words).filter(([, text]) => text.trim())
    await onSend(Object.fromEntries(filled))
    setOpen(false)
    setWords({})
  }
  return (
    <>
      <Btn kind="sm" onClick={() => setOpen(true)}>
        {label}
      </Btn>
      {open && (
        <Dialog
          title={label}
          onClose={() => setOpen(false)}
          foot={
            <Btn kind="go" on={isWhole && !busy} onClick={() => press(send)}>
              {act}
            </Btn>
          }
        >
          <div className="p-press-words">
            {fields.map(({ name, label: called, long, line }) => (
              <Field
                key={name}
                label={called}
                long={long}
                line={line}
                value={words[name] ?? ''}
                onChange={(text) => setWords({ ...words, [name]: text })}
              />
            ))}
            <Failed problem={problem} />
          </div>
        </Dialog>
      )}
    </>
  )
}
