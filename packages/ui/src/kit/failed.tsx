import type { Problem } from '#packages/contracts'
import { Btn } from './btn.tsx'

/** Why a press or a read failed: its line, the fix under it, the detail behind “More”. */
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
      {problem.fix && <p>{problem.fix}</p>}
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
