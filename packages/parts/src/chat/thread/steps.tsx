import { type RefObject, useEffect, useRef, useState } from 'react'
import { Logo, Pulse, took } from '#packages/ui'
import type { Step } from '../items.ts'

const STATES = { doing: undefined, done: undefined, waiting: 'waits for you', failed: 'failed' }

/** The steps of some work, each with the mark of the app or service that it was. */
export function Steps({ steps }: { steps: readonly Step[] }) {
  const list = useRef<HTMLOListElement>(null)
  const isSeen = useUnfolded(list)
  return (
    <ol className="c-steps" ref={list}>
      {steps.map(({ text, state, app, logo, detail, secs }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: steps are only ever added at the end
        <li key={at} className={state}>
          {isSeen && <Logo id={logo ?? app ?? ''} size={14} />}
          <span>
            {state === 'doing' ? <Pulse>{text}</Pulse> : text}
            {detail && <small className="c-detail">{detail}</small>}
          </span>
          <small>{[STATES[state], secs && took(secs)].filter(Boolean).join(' · ')}</small>
        </li>
      ))}
    </ol>
  )
}

/**
 * Whether what it lies in was opened. A long thread holds thousands of steps: the browser finds
 * words in them, but their marks cost more to draw than all the rest.
 */
function useUnfolded(ref: RefObject<HTMLElement | null>): boolean {
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    const fold = ref.current?.closest('details')
    if (!fold || fold.open) return setOpen(true)
    const open = () => setOpen(true)
    fold.addEventListener('toggle', open, { once: true })
    return () => fold.removeEventListener('toggle', open)
  }, [ref])
  return isOpen
}
