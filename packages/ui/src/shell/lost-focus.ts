import { type RefObject, useEffect } from 'react'

/** Whoever knows a better place for it comes first. */
const WAIT_MS = 100

/** What has the focus only so that Tab goes on from there. */
const HOLDS = 'data-holds-focus'

/**
 * What a press ends often takes that press away, and the focus with it: a row whose page opens, a
 * card that is answered. Then what stood around it has it, or the page itself, so that Tab goes on
 * from there.
 */
export function useLostFocus(page: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const box = page.current
    if (!box) return
    /** What had it last, then all that stood around that, outwards. */
    let last: EventTarget[] = []
    let timer: ReturnType<typeof setTimeout> | undefined
    const note = (event: FocusEvent) => {
      last = event.composedPath()
    }
    const watch = new MutationObserver(() => {
      const [pressed, ...around] = last
      if (!(pressed instanceof Element) || pressed.isConnected) return
      last = []
      clearTimeout(timer)
      timer = setTimeout(() => {
        if (!hasLostFocus()) return
        const place = around.find((one) => one instanceof HTMLElement && box.contains(one))
        holdFocus(place instanceof HTMLElement ? place : box)
      }, WAIT_MS)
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

/** It takes no press, so that a Return too many does nothing. */
function holdFocus(place: HTMLElement) {
  if (!place.hasAttribute('tabindex')) {
    place.tabIndex = -1
    place.setAttribute(HOLDS, '')
    const end = () => {
      place.removeAttribute('tabindex')
      place.removeAttribute(HOLDS)
    }
    place.addEventListener('blur', end, { once: true })
  }
  place.focus({ preventScroll: true })
}

/** Whether the focus went with what had it, so that a screen may put it where it belongs. */
export function hasLostFocus(): boolean {
  const { activeElement, body } = document
  return activeElement === body || (activeElement?.matches(`.w-scroll, [${HOLDS}]`) ?? false)
}
