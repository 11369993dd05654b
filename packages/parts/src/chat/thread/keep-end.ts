/** Who is that near its end reads along. */
const NEAR_PX = 32

/**
 * Keeps what scrolls at its end while the person is there; who scrolled up, or opened something to
 * read it, isn’t moved. It goes on until the function that it answers is called.
 */
export function keepEnd(scroller: HTMLElement): () => void {
  let atEnd = true
  let top = 0
  let end = scroller.scrollHeight

  function look() {
    const { scrollTop, clientHeight } = scroller
    const isNear = end - clientHeight - scrollTop < NEAR_PX
    // The end may have moved away since the last look, not the person.
    atEnd = isNear || (atEnd && scrollTop >= top)
    top = scrollTop
  }
  function follow() {
    end = scroller.scrollHeight
    if (atEnd) scroller.scrollTop = end
    else look()
  }
  function stay({ target }: Event) {
    if (target instanceof Element && target.closest('summary')) atEnd = false
  }

  const sizes = new ResizeObserver(follow)
  for (const element of [scroller, ...scroller.children]) sizes.observe(element)
  scroller.addEventListener('scroll', look, { passive: true })
  scroller.addEventListener('click', stay)
  follow()
  return () => {
    sizes.disconnect()
    scroller.removeEventListener('scroll', look)
    scroller.removeEventListener('click', stay)
  }
}
