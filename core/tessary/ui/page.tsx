import { type ReactNode, useEffect, useRef } from 'react'

/**
 * A page of the screen. What a press ends often takes that press away, and the focus with it: then
 * the page has it, so that Tab goes on from here.
 */
export function Page(props: { kind?: 'start' | 'water'; children: ReactNode }) {
  const { kind, children } = props
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const page = box.current
    if (!page) return
    const take = () => {
      if (document.activeElement === document.body) page.focus({ preventScroll: true })
    }
    // In a window that was just opened, Tab begins with the rail.
    if (navigator.userActivation.hasBeenActive) take()
    let last: EventTarget | null = null
    const note = ({ target }: FocusEvent) => {
      last = target
    }
    const watch = new MutationObserver(() => {
      if (last instanceof Element && !last.isConnected) take()
    })
    page.addEventListener('focusin', note)
    watch.observe(page, { childList: true, subtree: true })
    return () => {
      page.removeEventListener('focusin', note)
      watch.disconnect()
    }
  }, [])
  return (
    <div
      ref={box}
      tabIndex={-1}
      className={
        kind === 'water' ? 'tessary-home' : `tessary-page${kind ? ` tessary-${kind}` : ''}`
      }
    >
      {children}
    </div>
  )
}
