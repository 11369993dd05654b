import type { Problem } from '#packages/contracts'
import { Btn } from './btn.tsx'
import { Fix } from './fix.tsx'

/**
 * Why a press or a read failed: its line, the fix under it, the detail behind “More”. A page of
 * Settings that the fix names is a link.
 */
export function Failed(props: {
  /** Without one it shows nothing. */
  problem?: Problem
  /** The fix as a press, where it names a place or can be tried again. */
  fix?: { label: string; onClick(): void }
}) {
  const { problem, fix } = props
  if (!problem) return
  return (
    <div className="k-failed" role="alert">
      <p className="k-failed-line">{problem.line}</p>
      <Fix>{problem.fix}</Fix>
      {fix && (
        <Btn kind="sm" onClick={fix.onClick}>
          {fix.label}
        </Btn>
      )}
      {problem.detail && (
        <details>
          <summary>More</summary>
          <pre>{problem.detail}</pre>
        </details>
      )}
    </div>
  )
}
