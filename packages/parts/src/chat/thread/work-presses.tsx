import type { ReactNode } from 'react'
import { Btn, Press, useReach } from '#packages/ui'
import type { FixButton, Work } from '../items.ts'
import type { ThreadPresses } from './presses.ts'

/** The buttons of a work card: what mends it, what else it can do, and Stop. */
export function WorkPresses(props: {
  work: Work
  presses: Pick<ThreadPresses, 'act' | 'stop'>
  children?: ReactNode
}) {
  const { work, presses, children } = props
  const { id, state, fix = [], acts = [] } = work
  const { act, stop } = presses
  return (
    <div className="c-presses">
      {fix.map((button) => (
        <Fix key={button.key} button={button} act={act && (() => act(id, button.key))} />
      ))}
      {act &&
        acts.map(({ key, label, price }) => (
          <Press kind="sm" key={key} label={label} note={price} onPress={() => act(id, key)} />
        ))}
      {state === 'working' && stop && <Press kind="sm" label="Stop it" onPress={() => stop(id)} />}
      {children}
    </div>
  )
}

/** It opens a place or a link, or is pressed in the thread. */
function Fix({ button, act }: { button: FixButton; act?: () => Promise<unknown> }) {
  const { label, price, main, url, open } = button
  const { go } = useReach()
  const kind = main ? 'go sm' : 'sm'
  if (open) {
    return (
      <Btn kind={kind} onClick={() => go(open)}>
        {label}
      </Btn>
    )
  }
  if (url && /^https?:/.test(url)) {
    return (
      <a className={`k-btn ${kind}`} href={url} target="_blank" rel="noreferrer">
        {label}
      </a>
    )
  }
  return act && <Press kind={kind} label={label} note={price} onPress={act} />
}
