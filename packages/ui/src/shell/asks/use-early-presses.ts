import { type MouseEvent, useEffect, useRef } from 'react'

/** A card that has just come may lie where the person was about to press. */
const REST_MS = 300

/** Stops presses that were meant for what was there before, and the second of a double one. */
export function useEarlyPresses() {
  const since = useRef(Number.POSITIVE_INFINITY)
  useEffect(() => {
    since.current = performance.now()
  }, [])
  return (event: MouseEvent) => {
    const isPress = event.target instanceof Element && event.target.closest('button, a')
    const isEarly = performance.now() - since.current < REST_MS
    if (!isPress || !(isEarly || event.detail > 1)) return
    event.stopPropagation()
    event.preventDefault()
  }
}
