import type { Problem } from '#packages/contracts'

/** Why a press or a read failed: its line, the fix under it, the detail behind “More”. */
export function Failed(props: {
  problem: Problem
  /** The fix as a press, where it names a place or can be tried again. */
  fix?: { label: string; onClick(): void }
}) {
  return (
    <p className="k-failed" role="alert">
      {props.problem.line}
    </p>
  )
}
