import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import { keepEnd } from './keep-end.ts'

/**
 * What scrolls, kept at its end. `shown` is the `data-shown` of what comes into sight instead, once
 * all is there.
 */
export function useKeptEnd(
  shown: string | undefined,
  isWhole: boolean,
): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => (ref.current ? keepEnd(ref.current) : undefined), [])
  useEffect(() => {
    if (!shown || !isWhole) return
    const item = ref.current?.querySelector(`[data-shown="${CSS.escape(shown)}"]`)
    item?.scrollIntoView({ block: 'center' })
  }, [shown, isWhole])
  return ref
}
