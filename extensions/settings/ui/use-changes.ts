import { useState } from 'react'
import { inTurn, type Problem, problemOf } from '#packages/contracts'

/**
 * What is picked one after the other, each pick a change at once: none is lost while the one before
 * it is under way.
 */
export function useChanges() {
  const [turn] = useState(inTurn)
  const [problem, setProblem] = useState<Problem>()
  const change = (work: () => Promise<unknown>) =>
    void turn(work).then(
      () => setProblem(undefined),
      (error) => setProblem(problemOf(error)),
    )
  return { change, problem }
}
