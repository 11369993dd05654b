import { perEngine } from '#packages/engine'
import type { AutomationHost } from '#packages/programs'
import { inbox } from '../bound.ts'
import type { InboxAutomation } from '../types.ts'
import { changedAutomation, gate } from './records/gate.ts'
import { decided, folderOf, putRecord, recordWith } from './records/records.ts'

/** The function that automations’ runs name. */
export const AUTOMATION = 'inbox.automation'

/** The Inbox as a host of automations. */
export const host: () => AutomationHost<InboxAutomation> = perEngine(() => {
  const { e, closed, memory } = inbox()
  return {
    e,
    app: 'inbox',
    fn: AUTOMATION,
    closed,
    memory,
    find: recordWith,
    put: putRecord,
    folder: folderOf,
    gate,
    decided: decided(),
    changed: ({ id }) => changedAutomation(id),
  }
})
