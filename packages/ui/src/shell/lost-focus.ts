import { type RefObject, useEffect } from 'react'

/** Whoever knows a better place for it comes first. */
const WAIT_MS = 100

/**
 * What a press ends often takes that press away, and the focus with it: a row whose page opens, a
 * card that is answered. Then the page itself has it, so that Tab goes on from there.
 */
export function useLostFocus(page: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const box = page.current
    if (!box) return
    let last: EventTarget | null = null
    let timer: ReturnType<typeof setTimeout> | undefined
    const note = ({ target }: FocusEvent) => {
      last = target
    }
    const watch = new MutationObserver(() => {
      if (!(last instanceof Element) || last.isConnected) return
      last = null
      clearTimeout(timer)
      timer = setTimeout(() => hasLostFocus() && box.focus({ preventScroll: true }), WAIT_MS)
    })
    document.addEventListener('focusin', note)
    watch.observe(box, { childList: true, subtree: true })
    return () => {
      document.removeEventListener('focusin', note)
      watch.disconnect()
      clearTimeout(timer)
    }
  }, [page])
}

/** Whether the focus went with what had it, so that a screen may put it where it belongs. */
export function hasLostFocus(): boolean {
  const { activeElement, body } = document
  return activeElement === body || (activeElement?.matches('.w-scroll') ?? false)
}
