import { startTransition, useEffect, useState } from 'react'

/** More than a screen shows. */
const FIRST = 2
const STEP = 4

/**
 * The stretches that are drawn by now. Of a long thread the last come at once, and the others a few
 * at a time while the person reads; they are never taken away again.
 */
export function useReadyStretches<Stretch>(stretches: Stretch[]): Stretch[] {
  const { length } = stretches
  const [most, setMost] = useState(length <= FIRST ? Number.POSITIVE_INFINITY : FIRST)
  useEffect(() => {
    if (most === Number.POSITIVE_INFINITY) return
    const more = most + STEP < length ? most + STEP : Number.POSITIVE_INFINITY
    const timer = setTimeout(() => startTransition(() => setMost(more)))
    return () => clearTimeout(timer)
  }, [most, length])
  return most < length ? stretches.slice(-most) : stretches
}
