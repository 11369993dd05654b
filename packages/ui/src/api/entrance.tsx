import { type ReactNode, useState } from 'react'
import { Btn } from '../kit/btn.tsx'
import { Field } from '../kit/field.tsx'
import { Pulse } from '../kit/pulse.tsx'
import { usePress } from '../kit/use-press.ts'
import { useDoorState } from './door-state.ts'
import { enterLink } from './enter-link.ts'
import { Unlock, useLock } from './unlock.tsx'

/**
 * The window, and how it stands with the engine. Once somebody was inside, everything stays as it
 * is: what was read can be read on, and typed words are still there.
 */
export function Entrance({ children }: { children: ReactNode }) {
  const state = useDoorState()
  const [inside, setInside] = useState(false)
  if (state === 'open' && !inside) setInside(true)
  const { lock, open } = useLock()

  if (lock === 'unknown') return null
  if (lock === 'locked') return <Unlock onOpen={open} />

  if (state === 'closed' && !inside) {
    return (
      <main className="w-entrance">
        <h1>The Tessary</h1>
        <p>Open the new link that the terminal shows, or paste it here.</p>
        <LinkField />
      </main>
    )
  }
  return (
    <>
      {children}
      <div className="w-away">
        <p role="status">
          {state === 'silent' && <Pulse>The Tessary isn’t answering. Trying again…</Pulse>}
          {state === 'closed' && 'Open the new link that the terminal shows.'}
        </p>
        {state === 'closed' && <LinkField />}
      </div>
    </>
  )
}

function LinkField() {
  const [link, setLink] = useState('')
  const { press, busy, problem } = usePress()
  const open = () => link.trim() && press(() => enterLink(link))
  return (
    <div className="w-link">
      <Field
        placeholder="Link"
        value={link}
        onChange={setLink}
        onEnter={open}
        wrong={problem?.line}
      />
      <Btn kind="go" on={!busy && link.trim() !== ''} onClick={open}>
        Open
      </Btn>
    </div>
  )
}
