import { startTransition, useEffect, useState } from 'react'

/** More than a screen shows. */
const FIRST = 30
const STEP = 60

/**
 * The turns that are drawn by now. Of a long thread the last come at once, and the others a few at
 * a time while the person reads; they are never taken away again.
 */
export function useReadyTurns<Turn>(turns: Turn[]): Turn[] {
  const [most, setMost] = useState(turns.length <= FIRST ? Number.POSITIVE_INFINITY : FIRST)
  useEffect(() => {
    if (most === Number.POSITIVE_INFINITY) return
    const more = most + STEP < turns.length ? most + STEP : Number.POSITIVE_INFINITY
    const timer = setTimeout(() => startTransition(() => setMost(more)))
    return () => clearTimeout(timer)
  }, [most, turns.length])
  return most < turns.length ? turns.slice(-most) : turns
}
