import { useLayoutEffect, useRef, useState } from 'react'

/** How large an element is, while it changes too. */
export function useRoom() {
  const ref = useRef<HTMLDivElement>(null)
  const [room, setRoom] = useState({ w: 0, h: 0 })
  useLayoutEffect(() => {
    const box = ref.current
    if (!box) return
    const measure = () => setRoom({ w: box.clientWidth, h: box.clientHeight })
    const sizes = new ResizeObserver(measure)
    sizes.observe(box)
    measure()
    return () => sizes.disconnect()
  }, [])
  return { ref, room }
}
