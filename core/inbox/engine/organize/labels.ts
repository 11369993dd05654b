import { LABEL } from '../items/order.ts'
import { isOpen } from '../items/states.ts'
import type { LabelLine } from '../types.ts'
import { type WaitingRow, waitingRows } from './waiting.ts'

/** By label: how many messages wait under it. */
export function labelsOf(now: number): LabelLine[] {
  return labelLines(waitingRows(`${LABEL} is not null`), now)
}

/** The labels of folded messages; one whose messages are all snoozed is still there. */
export function labelLines(folded: WaitingRow[], now: number): LabelLine[] {
  const byLabel = Map.groupBy(folded, ({ label }) => label ?? '')
  return [...byLabel]
    .map(([label, rows]) => {
      const waiting = rows.filter((row) => isOpen(row, now))
      const sections = Map.groupBy(
        waiting.filter(({ section }) => section),
        ({ section }) => section ?? '',
      )
      return {
        label,
        count: waiting.length,
        fresh: waiting.filter(({ opened }) => opened === null).length,
        sections: [...sections]
          .map(([name, { length }]) => ({ name, count: length }))
          .sort(byCount),
      }
    })
    .sort((a, b) => a.label.localeCompare(b.label))
}

/** Sorts the larger count first. */
export function byCount(a: { name: string; count: number }, b: { name: string; count: number }) {
  return b.count - a.count || a.name.localeCompare(b.name)
}
