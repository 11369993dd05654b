/** Who is that near its end reads along. */
const NEAR_PX = 32

/**
 * Keeps what scrolls at its end while the person is there; who scrolled up, or opened something to
 * read it, isn’t moved. It goes on until the function that it answers is called.
 */
export function keepEnd(scroller: HTMLElement): () => void {
  let atEnd = true
  let top = 0
  let height = 0

  function look() {
    const { scrollTop, scrollHeight, clientHeight } = scroller
    const isNear = scrollHeight - clientHeight - scrollTop < NEAR_PX
    // Where the height changed too, what was drawn has moved, not the person.
    const wentUp = scrollTop < top && scrollHeight === height
    atEnd = isNear || (atEnd && !wentUp)
    top = scrollTop
    height = scrollHeight
  }
  function follow() {
    if (atEnd) scroller.scrollTop = scroller.scrollHeight
    look()
  }
  function stay({ target }: Event) {
    if (target instanceof Element && target.closest('summary, .p-diff button')) atEnd = false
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
