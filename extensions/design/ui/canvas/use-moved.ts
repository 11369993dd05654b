import { type PointerEvent, useRef, useState } from 'react'
import { problemOf } from '#packages/contracts'
import { say } from '#packages/ui'

const NOWHERE = { x: 0, y: 0 }
/** Less than this is a press. */
const LEAST_PX = 4

/** Moves a screen by its name. Where it then lies is the engine’s to keep. */
export function useMoved(onMove: (by: { x: number; y: number }) => Promise<unknown>) {
  const [moved, setMoved] = useState(NOWHERE)
  const from = useRef<{ x: number; y: number }>(undefined)
  const wasMoved = useRef(false)

  async function drop(by: { x: number; y: number }) {
    try {
      await onMove(by)
    } catch (error) {
      say({ line: problemOf(error).line })
    } finally {
      setMoved(NOWHERE)
    }
  }
  return {
    moved,
    handle: {
      onPointerDown(event: PointerEvent) {
        if (event.button !== 0) return
        wasMoved.current = false
        from.current = { x: event.clientX, y: event.clientY }
      },
      onPointerMove(event: PointerEvent) {
        if (!from.current) return
        const by = { x: event.clientX - from.current.x, y: event.clientY - from.current.y }
        if (!wasMoved.current && Math.hypot(by.x, by.y) < LEAST_PX) return
        // Taken only now: a press on the name must stay one.
        event.currentTarget.setPointerCapture(event.pointerId)
        wasMoved.current = true
        setMoved(by)
      },
      onPointerUp() {
        from.current = undefined
        if (wasMoved.current) void drop(moved)
      },
      onPointerCancel() {
        from.current = undefined
        setMoved(NOWHERE)
      },
      onClickCapture(event: { preventDefault(): void; stopPropagation(): void }) {
        if (!wasMoved.current) return
        wasMoved.current = false
        event.preventDefault()
        event.stopPropagation()
      },
    },
  }
}
