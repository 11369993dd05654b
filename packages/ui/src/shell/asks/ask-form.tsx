import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { type Ask, type AskChoice, present, usd } from '#packages/contracts'
import { request } from '../../api/door.ts'
import { useKnown } from '../../api/known.ts'
import { go } from '../../api/place.ts'
import { useRead } from '../../api/read.ts'
import { Btn } from '../../kit/btn.tsx'
import { Failed } from '../../kit/failed.tsx'
import { Field } from '../../kit/field.tsx'
import { Logo } from '../../kit/logo.tsx'
import { usePress } from '../../kit/use-press.ts'
import { AskAbout } from './ask-about.tsx'
import { confirmLabel, outcomeOf, placeAfter } from './ask-words.ts'
import { useDraft } from './drafts.ts'

/** A card that has just come may lie where the person was about to press. */
const REST_MS = 300

/** An ask as it is now, with its answers; then with what came of it. */
export function AskForm(props: { ask: Ask; onAnswered?(ask: Ask): void }) {
  const { ask: first, onAnswered } = props
  const path = `/asks/${encodeURIComponent(first.id)}`
  const reading = useRead<Ask | null>(
    path,
    (event) => event.kind === 'ask' && event.id === first.id,
  )
  const ask = reading.view ?? first
  const { title, sub, cost, paste, quote, answers } = ask
  const { press, busy, problem } = usePress()
  const edit = answers.find(({ kind }) => kind === 'edit')
  const isQuestion = edit !== undefined && !quote?.text
  const [draft, setDraft] = useDraft(ask.id)
  const [secret, setSecret] = useState('')
  const isEditing = isQuestion || draft !== undefined
  const early = useEarlyPresses()

  async function answer(choice: AskChoice, edited?: string) {
    if (paste && choice.kind === 'go') {
      await request('POST', paste.to, { name: paste.name, value: secret })
      setSecret('')
    }
    try {
      const answered = await request<Ask | null>(
        'POST',
        path,
        present({ value: choice.value, edited }),
      )
      reading.show(answered)
      setDraft(undefined)
      if (!answered) return
      onAnswered?.(answered)
      const place = placeAfter(answered, choice)
      if (place) go(place)
    } catch (error) {
      // It may have closed with its work.
      reading.again()
      throw error
    }
  }

  const isOpen = ask.state === 'waiting'
  return (
    <fieldset className="w-ask" aria-label={title} onClickCapture={early}>
      <header>
        <h3>{title}</h3>
        {cost !== undefined && <small>about {usd(cost)}</small>}
      </header>
      {sub && <p>{sub}</p>}
      <AskAbout ask={ask} isEditing={isOpen && isEditing} />
      {isOpen && isEditing && (
        <Field
          label={quote?.who ?? 'Your answer'}
          long
          value={draft ?? quote?.text ?? ''}
          onChange={setDraft}
          on={!busy}
        />
      )}
      {isOpen && paste && (
        <Field label={paste.label} secret value={secret} onChange={setSecret} on={!busy} />
      )}
      {isOpen ? (
        <div className="w-ask-answers">
          {isEditing && !isQuestion && edit ? (
            <>
              <Btn
                kind="go"
                on={!busy && !!draft?.trim()}
                onClick={() => press(() => answer(edit, draft))}
              >
                {confirmLabel(edit, answers)}
              </Btn>
              <Btn kind="quiet" on={!busy} onClick={() => setDraft(undefined)}>
                Leave it as it was
              </Btn>
            </>
          ) : (
            answers.map((choice) => (
              <Btn
                key={`${choice.value} ${choice.label}`}
                kind={kindOf(choice, isQuestion)}
                on={!busy && isReady(choice)}
                onClick={() => {
                  if (choice.kind === 'edit' && !isQuestion) setDraft(quote?.text)
                  else press(() => answer(choice, choice.kind === 'edit' ? draft : undefined))
                }}
              >
                {choice.label}
              </Btn>
            ))
          )}
        </div>
      ) : (
        <p className="w-ask-outcome">{outcomeOf(ask)}</p>
      )}
      <Failed problem={problem} />
      <Asker ask={ask} />
    </fieldset>
  )

  function isReady({ kind }: AskChoice) {
    if (kind === 'edit' && isQuestion) return !!draft?.trim()
    return !(kind === 'go' && paste) || secret.trim() !== ''
  }
}

function kindOf({ kind }: AskChoice, isQuestion: boolean) {
  if (kind === 'go' || (kind === 'edit' && isQuestion)) return 'go'
  return kind === 'quiet' ? 'quiet' : undefined
}

/** Who asks, for whom, and why it asks at all. */
function Asker({ ask: { who, from, app, for: whom, why } }: { ask: Ask }) {
  const extensions = useKnown()?.extensions ?? []
  const id = from ?? app
  const name = who?.name ?? extensions.find((one) => one.id === id)?.name ?? id
  return (
    <footer>
      <Logo id={who?.logo ?? id} size={14} />
      <span>
        {name}
        {whom && `, for ${whom.replace(/^for /, '')}`}
        {why && `. ${why}`}
      </span>
    </footer>
  )
}

/** Stops presses that were meant for what was there before, and the second of a double one. */
function useEarlyPresses() {
  const since = useRef(Number.POSITIVE_INFINITY)
  useEffect(() => {
    since.current = performance.now()
  }, [])
  return (event: MouseEvent) => {
    const isPress = event.target instanceof Element && event.target.closest('button')
    const isEarly = performance.now() - since.current < REST_MS || event.detail > 1
    if (isPress && isEarly) event.stopPropagation()
  }
}
