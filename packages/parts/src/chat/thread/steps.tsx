import { useRef } from 'react'
import { Logo, Pulse, took } from '#packages/ui'
import type { Step } from '../items.ts'
import { useUnfolded } from './use-unfolded.ts'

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
