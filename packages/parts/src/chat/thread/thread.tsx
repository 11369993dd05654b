import type { MadeItem, NextStep, ThreadItem } from '../items.ts'
import { Col } from './col.tsx'

/** What the thread’s own buttons do. One that is missing isn’t shown; a failure stands beside it. */
export interface ThreadPresses {
  /** Takes a change back, by its item’s id. */
  undo?(change: string): Promise<unknown>
  /** Presses a button of a work card. */
  act?(work: string, key: string): Promise<unknown>
  stop?(work: string): Promise<unknown>
  next?(step: NextStep): Promise<unknown>
  /** Asks the same words again. */
  again?(words: string): Promise<unknown>
  /** Opens a sent file on the computer. */
  open?(path: string): Promise<unknown>
  /** Takes a space out of the thread. */
  leave?(space: string): Promise<unknown>
}

/** Words, work and answers in reading order; it stays at its end while the person is there. */
export function Thread(props: {
  items: ThreadItem[]
  made?: MadeItem[]
  presses?: ThreadPresses
  /** The item to bring into sight: a work card’s id, or "r-<n>" for a reply. */
  shown?: string
}) {
  return <Col>{props.items.length}</Col>
}
