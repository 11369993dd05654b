import { useLayoutEffect, useRef } from 'react'

/**
 * Where a page was scrolled to, by its route: it is there again when one comes back. A screen that
 * only changes within its page, such as a list of which a row was picked, stays where it is.
 */
export function useKeptScroll(route: string) {
  const box = useRef<HTMLDivElement>(null)
  const positions = useRef(new Map<string, number>())
  const page = useRef<Element | null>(null)

  useLayoutEffect(() => {
    const first = box.current?.firstElementChild ?? null
    const isNew = page.current !== null && first !== page.current
    page.current = first
    if (isNew && box.current) box.current.scrollTop = positions.current.get(route) ?? 0
  }, [route])

  return {
    ref: box,
    onScroll() {
      if (box.current) positions.current.set(route, box.current.scrollTop)
    },
  }
}
