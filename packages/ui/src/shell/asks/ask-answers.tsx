import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { Ask, AskChoice } from '#packages/contracts'
import { Btn } from '../../kit/btn.tsx'
import { Field } from '../../kit/field.tsx'
import { confirmLabel, editOf } from './ask-words.ts'
import { useDraft } from './drafts.ts'
import type { Given } from './use-ask.ts'

/** The answers of an ask, in its own order. One that takes the person’s words opens a field first. */
export function AskAnswers(props: { ask: Ask; on: boolean; onGive(given: Given): void }) {
  const { ask, on, onGive } = props
  const { answers, paste, quote } = ask
  const { edit, isQuestion } = editOf(ask)
  const [draft, setDraft] = useDraft(ask.id)
  const [secret, setSecret] = useState('')
  const row = useRef<HTMLDivElement>(null)

  function change() {
    flushSync(() => setDraft(quote?.text))
    const field = row.current?.closest('fieldset')?.querySelector('textarea')
    field?.focus()
    field?.setSelectionRange(field.value.length, field.value.length)
  }

  const press = (choice: AskChoice) => {
    const { kind, label, value } = choice
    const takesWords = choice === edit && isQuestion
    const takesSecret = kind === 'go' && paste !== undefined
    const isMain = kind === 'go' || takesWords
    return (
      <Btn
        key={`${value} ${label}`}
        kind={isMain ? 'go' : kind === 'quiet' ? 'quiet' : undefined}
        on={on && !(takesWords && !draft?.trim()) && !(takesSecret && !secret.trim())}
        onClick={() => {
          if (choice === edit && !isQuestion) change()
          else if (takesWords) onGive({ choice, edited: draft })
          else onGive(takesSecret ? { choice, secret } : { choice })
        }}
      >
        {label}
      </Btn>
    )
  }

  return (
    <>
      {paste && <Field label={paste.label} secret value={secret} onChange={setSecret} on={on} />}
      <div ref={row} className="w-ask-answers">
        {edit && !isQuestion && draft !== undefined ? (
          <>
            <Btn
              kind="go"
              on={on && draft.trim() !== ''}
              onClick={() => onGive({ choice: edit, edited: draft })}
            >
              {confirmLabel(edit, answers)}
            </Btn>
            <Btn kind="quiet" on={on} onClick={() => setDraft(undefined)}>
              Leave it as it was
            </Btn>
          </>
        ) : (
          answers.map(press)
        )}
      </div>
    </>
  )
}
