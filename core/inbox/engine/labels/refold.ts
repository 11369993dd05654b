import { changed, inbox } from '../bound.ts'
import { LABEL } from '../items/order.ts'
import type { Fold, InboxItem } from '../types.ts'

/** Every message under a label, whatever its state; with `section`, of that one alone. */
export function allUnder(label: string, section?: string): InboxItem[] {
  const all = inbox().items.all(`${LABEL} = ?`, [label])
  return section === undefined ? all : all.filter(({ fold }) => fold?.section === section)
}

/** Moves folded messages; who folded them stays. */
export function refold(messages: InboxItem[], change: Partial<Fold>) {
  write(messages, ({ fold }) => fold && { ...fold, ...change })
}

/** Each is back in New as its own row, when it still waits. */
export function unfold(messages: InboxItem[]) {
  write(messages, () => undefined)
}

function write(messages: InboxItem[], foldOf: (item: InboxItem) => Fold | undefined) {
  if (messages.length === 0) return
  const { items } = inbox()
  items.batch(() => {
    for (const item of messages) items.put({ ...item, fold: foldOf(item) })
  })
  changed()
}
