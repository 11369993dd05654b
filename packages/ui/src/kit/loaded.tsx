import type { ReactNode } from 'react'
import type { Reading } from '../api/read.ts'
import { Failed } from './failed.tsx'
import { Pulse } from './pulse.tsx'

/**
 * What was read, once it is there; until then what it is doing, and what went wrong. A view that
 * couldn’t be read anew stays under the reason.
 */
export function Loaded<View>(props: {
  reading: Reading<View>
  /** "Reading your chats" */
  doing: string
  children(view: View): ReactNode
}) {
  const { reading, doing, children } = props
  const { view, problem, again } = reading
  const failed = problem && (
    <div className={view === undefined ? 'k-loading' : 'k-stale'}>
      <Failed problem={problem} fix={{ label: 'Try again', onClick: again }} />
    </div>
  )
  if (view !== undefined) {
    return (
      <>
        {failed}
        {children(view)}
      </>
    )
  }
  if (failed) return failed
  return (
    <div className="k-loading late">
      <Pulse>{doing}</Pulse>
    </div>
  )
}
