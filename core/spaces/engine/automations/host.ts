import { perEngine } from '#packages/engine'
import type { AutomationHost } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { changed, spaces } from '../bound.ts'
import { JOB } from '../shared.ts'
import { gate } from './gate.ts'
import { decided, homeOf, putRecord, recordOf } from './records.ts'

/** Spaces as a host of automations. */
export const host: () => AutomationHost<SpaceAutomation> = perEngine(() => {
  const { e, closed, memory } = spaces()
  return {
    e,
    app: 'spaces',
    fn: JOB,
    closed,
    memory,
    find(id) {
      const record = recordOf(id)
      return record?.trashed ? undefined : record
    },
    put: putRecord,
    folder: homeOf,
    gate,
    decided: decided(),
    changed: ({ space }) => changed(space),
  }
})
