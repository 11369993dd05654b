import { useRef, useState } from 'react'
import { type Problem, problemOf } from '#packages/contracts'

export interface Pressing {
  /** Does the work, unless it is being done already. */
  press(work: () => Promise<unknown>): void
  busy: boolean
  /** Why the last one failed; gone with the next press. */
  problem?: Problem
}

/**
 * A press that asks something of the engine. A second press while it works does nothing.
 *
 * `<Btn on={!busy} onClick={() => press(() => call('trips.plan'))}>`, and `<Failed problem={problem} />`
 * beside it.
 */
export function usePress(): Pressing {
  const working = useRef(false)
  const [busy, setBusy] = useState(false)
  const [problem, setProblem] = useState<Problem>()

  async function run(work: () => Promise<unknown>) {
    if (working.current) return
    working.current = true
    setBusy(true)
    setProblem(undefined)
    try {
      await work()
    } catch (error) {
      setProblem(problemOf(error))
    } finally {
      working.current = false
      setBusy(false)
    }
  }
  return { press: (work) => void run(work), busy, problem }
}
