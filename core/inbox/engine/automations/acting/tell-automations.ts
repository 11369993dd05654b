import { problemOf } from '#packages/contracts'
import { inbox } from '../../bound.ts'
import type { InboxAutomation, InboxItem } from '../../types.ts'
import { listenedOf } from '../events/declared-events.ts'
import { isEvent } from '../events/raised-events.ts'
import { isAutomationOn } from '../records/gate.ts'
import { recordsOf } from '../records/records.ts'
import { actOn, newSince } from './act-on.ts'
import { enqueue } from './queues.ts'

/** Has every automation that is on act on what a look kept. */
export function tellAutomations(rows: InboxItem[]): void {
  const { e } = inbox()
  // A recorded day is played back without them.
  if (e.flow) return
  const oldestFirst = rows.toSorted(
    (one, other) => one.at - other.at || (one.id < other.id ? -1 : 1),
  )
  for (const automation of recordsOf()) {
    try {
      if (isAutomationOn(automation)) raiseFor(automation, oldestFirst)
    } catch (error) {
      e.log(`inbox: “${automation.title}” wasn’t told of new messages`, problemOf(error))
    }
  }
}

function raiseFor(automation: InboxAutomation, rows: InboxItem[]) {
  const { id, trigger } = automation
  const events = listenedOf(trigger).map(({ event }) => event)
  const its = rows
    .filter(({ at }) => at >= newSince(automation))
    .filter((row) => events.some((event) => isEvent(row, event)))
  if (its.length === 0) return
  enqueue(id, async () => {
    for (const row of its) await actOn(id, row.id)
  })
}
