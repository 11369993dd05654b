import type { ReactNode } from 'react'
import { Failed, usePress } from '#packages/ui'
import { useAround } from './presses.ts'

/** Opens a sent file on the computer, where the thread can. */
export function FilePress(props: { path: string; label?: string; children: ReactNode }) {
  const { path, label, children } = props
  const { presses } = useAround()
  const { press, busy, problem } = usePress()
  if (!presses.open) return children
  return (
    <>
      <button
        type="button"
        className="c-file-press"
        aria-label={label && `Open ${label}`}
        disabled={busy}
        onClick={() => press(async () => presses.open?.(path))}
      >
        {children}
      </button>
      <Failed problem={problem} />
    </>
  )
}
