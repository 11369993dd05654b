import { useCallback, useEffect, useRef, useState } from 'react'
import { type Problem, problemOf } from '#packages/contracts'
import { layAside } from '../press.ts'
import type { ShownRow } from './shown-row.ts'

/**
 * Done for one row after the other, none of which waits for the one before. `going`: the rows that
 * were pressed and are still here.
 */
export function useDone(rows: readonly ShownRow[]) {
  const [going, setGoing] = useState<ReadonlySet<string>>(new Set())
  const [problem, setProblem] = useState<Problem>()

  // One that comes back by an Undo can be done again.
  useEffect(() => {
    const here = new Set(rows.filter(({ state }) => state === 'new').map(({ id }) => id))
    setGoing((before) => (before.isSubsetOf(here) ? before : before.intersection(here)))
  }, [rows])

  const pressed = useRef(new Set<string>())
  const done = useCallback((row: ShownRow) => {
    const { id } = row
    if (pressed.current.has(id)) return
    pressed.current.add(id)
    setProblem(undefined)
    setGoing((before) => new Set(before).add(id))
    layAside([row], 'done')
      .catch((error) => {
        setProblem(problemOf(error))
        setGoing((before) => before.difference(new Set([id])))
      })
      .finally(() => pressed.current.delete(id))
  }, [])
  return { done, going, problem }
}
