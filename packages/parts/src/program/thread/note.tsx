import type { ReactNode } from 'react'
import { when } from '#packages/ui'

/** What happened beside the talk, and when. */
export function Note({ at, children }: { at: number; children: ReactNode }) {
  return (
    <div className="p-note">
      <p>{children}</p>
      <time dateTime={new Date(at).toISOString()}>{when(at)}</time>
    </div>
  )
}
