import { perEngine } from '#packages/engine'
import type { AutomationHost } from '#packages/programs'
import { lab } from '../state/lab.ts'
import type { LabAutomation } from '../types/automations.ts'
import { AUTOMATION } from './own-run.ts'
import { changedAutomation, gate } from './records/gate.ts'
import { automationWith, decided, folderOf, putAutomation } from './records/records.ts'

/** The Lab as a host of automations. */
export const host: () => AutomationHost<LabAutomation> = perEngine(() => {
  const { e, closed } = lab()
  return {
    e,
    app: 'lab',
    fn: AUTOMATION,
    closed,
    memory: e.store.memory,
    find: automationWith,
    put: putAutomation,
    folder: folderOf,
    gate,
    decided: decided(),
    changed: changedAutomation,
  }
})
