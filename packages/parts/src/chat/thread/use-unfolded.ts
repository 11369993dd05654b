import { type RefObject, useEffect, useState } from 'react'

/**
 * Whether what it lies in was opened. A long thread holds thousands of steps: the browser finds
 * words in them, but their marks cost more to draw than all the rest.
 */
export function useUnfolded(ref: RefObject<HTMLElement | null>): boolean {
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    const fold = ref.current?.closest('details')
    if (!fold || fold.open) return setOpen(true)
    const open = () => setOpen(true)
    fold.addEventListener('toggle', open, { once: true })
    return () => fold.removeEventListener('toggle', open)
  }, [ref])
  return isOpen
}
