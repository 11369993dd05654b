import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'

/**
 * Tells of a folded Side that a press on this page has filled, and of one that went. A Side that was
 * full as the person came stays folded. Answers what hears the presses.
 */
export function useCalledSide(
  columns: RefObject<HTMLElement | null>,
  route: string,
  tell: (isCalled: boolean) => void,
): () => void {
  const latest = useRef({ route, tell })
  const pressedAt = useRef<string>(undefined)
  useLayoutEffect(() => {
    latest.current = { route, tell }
  })

  useEffect(() => {
    const side = columns.current?.querySelector('.w-side')
    if (!side) return
    let wasFull = side.hasChildNodes()
    const watch = new MutationObserver(() => {
      const isFull = side.hasChildNodes()
      if (isFull === wasFull) return
      wasFull = isFull
      const { route: here, tell: report } = latest.current
      if (!isFull) report(false)
      else if (pressedAt.current === here && !side.checkVisibility()) report(true)
    })
    watch.observe(side, { childList: true })
    return () => watch.disconnect()
  }, [columns])

  return () => {
    pressedAt.current = route
  }
}
