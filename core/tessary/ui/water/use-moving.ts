import { type HTMLAttributes, type PointerEvent, useRef, useState } from 'react'
import { problemOf } from '#packages/contracts'
import { say } from '#packages/ui'
import { pressesOf, useTessary } from '../views.ts'
import { flatAt, type Place } from './flat.ts'
import { type Frame, plotNear } from './map.ts'

/** A press that trembles moves nothing. */
const LEAST_PX = 5
/** How far a key looks for the next place, in the water’s units. */
const STEP = 7

const KEYS: Record<string, Place | undefined> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
}

interface Moved {
  handle: string
  from: { x: number; y: number }
  at: Place
  target?: number
}

/** Friends’ islands are moved by hand, or with Shift and an arrow. */
export function useMoving({ wide }: Frame, taken: readonly number[]) {
  const press = pressesOf(useTessary())
  const water = useRef<HTMLDivElement>(null)
  const [moved, setMoved] = useState<Moved>()
  /** The browser presses the button after it was dragged. */
  const wasDragged = useRef(false)

  async function settle(handle: string, plot: number | undefined) {
    try {
      if (plot !== undefined) await press(['friends', handle, 'plot'], { plot })
    } catch (error) {
      say({ line: problemOf(error).line })
    } finally {
      setMoved(undefined)
    }
  }

  function pressesFor(handle: string, plot: number): HTMLAttributes<HTMLButtonElement> {
    const others = taken.filter((one) => one !== plot)
    const mine = moved?.handle === handle ? moved : undefined

    function drag({ clientX, clientY, currentTarget, pointerId }: PointerEvent) {
      if (!mine || !water.current) return
      const [dx, dy] = [clientX - mine.from.x, clientY - mine.from.y]
      if (mine.target === undefined && Math.hypot(dx, dy) < LEAST_PX) return
      currentTarget.setPointerCapture(pointerId)
      const unit = wide / water.current.clientWidth
      const [x, z] = flatAt(plot)
      const at: Place = [x + dx * unit, z + dy * unit]
      wasDragged.current = true
      setMoved({ ...mine, at, target: plotNear(at, others) })
    }
    return {
      title: 'Drag it to another place, or press Shift and an arrow',
      onPointerDown({ button, clientX, clientY }) {
        wasDragged.current = false
        if (button === 0) setMoved({ handle, from: { x: clientX, y: clientY }, at: flatAt(plot) })
      },
      onPointerMove: drag,
      onPointerUp: () => mine && void settle(handle, mine.target),
      onPointerCancel: () => setMoved(undefined),
      onClickCapture(event) {
        if (wasDragged.current) event.stopPropagation()
        wasDragged.current = false
      },
      onKeyDown(event) {
        const way = event.shiftKey && KEYS[event.key]
        if (!way) return
        event.preventDefault()
        const [x, z] = flatAt(plot)
        void settle(handle, plotNear([x + way[0], z + way[1]], others))
      },
    }
  }
  return {
    water,
    pressesFor,
    /** Where it would land. */
    target: moved?.target,
    /** Where an island is while it is dragged. */
    placeOf: (handle: string) => (moved?.handle === handle ? moved.at : undefined),
  }
}
