import type { SessionRead, SessionView, StepItem } from '../types.ts'
import { shownItem } from './cuts.ts'
import { mayChange } from './items.ts'

/** The items from a position on, each cut as the screen first shows it. */
export function readOf(view: SessionView, after = 0): SessionRead {
  const { items } = view
  const count = items.length
  const start = Math.min(Math.max(after, 0), count)
  const open = items.findIndex(mayChange)
  return {
    ...view,
    items: items.slice(start).map(shownItem),
    start,
    settled: open < 0 ? count : open,
    count,
  }
}

/** One step, whole. */
export function stepOf(view: SessionView | null, step: string): StepItem | null {
  const match = view?.items.find((item) => item.kind === 'step' && item.id === step)
  return match?.kind === 'step' ? match : null
}
