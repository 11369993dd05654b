/** A frame may take the focus while the whole browser is out of sight, which no event tells. */
const LOOK_MS = 50

/**
 * Tells when a frame takes the focus out of a field of the window’s, in which the person writes an
 * answer or pastes a key: what follows would be typed into the frame. Meanwhile the pointer doesn’t
 * reach it, so that only Tab leads there. Ends once the function that it answers is called.
 */
export function guardFocus(frame: HTMLIFrameElement, onTaken: () => void): () => void {
  const ended = new AbortController()
  const { signal } = ended
  let field: HTMLElement | undefined
  let looks: ReturnType<typeof setInterval>

  function leave() {
    clearInterval(looks)
    field = undefined
    frame.style.pointerEvents = ''
  }

  function look() {
    const { activeElement } = document
    if (!field || activeElement === field) return
    const before = field
    leave()
    if (activeElement !== frame) return
    onTaken()
    before.focus()
  }

  function enter({ target }: FocusEvent) {
    leave()
    if (!(target instanceof HTMLElement && target.matches('input, textarea'))) return
    field = target
    frame.style.pointerEvents = 'none'
    looks = setInterval(look, LOOK_MS)
  }

  addEventListener('focusin', enter, { signal })
  addEventListener('blur', look, { signal })
  addEventListener('keydown', ({ key }) => key === 'Tab' && leave(), { signal })
  return () => {
    ended.abort()
    leave()
  }
}
