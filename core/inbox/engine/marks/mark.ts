import { changed, inbox } from '../bound.ts'
import { takeBack } from '../replies/replies.ts'
import type { InboxItem } from '../types.ts'

/** The words of each mark. */
export const MARKS = {
  done: 'Done',
  'not-important': 'Not important',
  snooze: 'Snoozed',
  new: 'Back in Inbox',
}

export type Mark = keyof typeof MARKS

/** `until` ends a snooze. A reply that still waits to be sent goes when its item is new again. */
export function mark(items: InboxItem[], as: Mark, until?: number) {
  const state = as === 'snooze' ? 'snoozed' : as
  const { items: table } = inbox()
  table.batch(() => {
    const before = as === 'new' ? items.map(takeBack) : items
    for (const item of before) table.put({ ...item, state, until })
  })
  changed()
}
