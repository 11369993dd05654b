import { type PointerEvent, type RefObject, useRef } from 'react'

/** The ground is moved by the hand too, where no screen lies. */
export function useDrag(box: RefObject<HTMLDivElement | null>) {
  const from = useRef<{ x: number; y: number }>(undefined)
  const end = () => {
    from.current = undefined
  }
  return {
    onPointerDown(event: PointerEvent) {
      const isGround = !(event.target as Element).closest('.design-tile')
      if (!isGround || event.button !== 0 || event.pointerType === 'touch') return
      from.current = { x: event.clientX, y: event.clientY }
    },
    onPointerMove(event: PointerEvent) {
      if (!from.current || !box.current) return
      if (event.buttons === 0) return end()
      box.current.scrollLeft -= event.clientX - from.current.x
      box.current.scrollTop -= event.clientY - from.current.y
      from.current = { x: event.clientX, y: event.clientY }
    },
    onPointerUp: end,
    onPointerLeave: end,
  }
}
