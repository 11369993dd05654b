import { perEngine } from '#packages/engine'
import { type Approval, type Gate, gateOf } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { changed, spaces } from '../bound.ts'
import { arm, disarm } from './arm.ts'
import { compile } from './compile.ts'
import { putRecord, recordOf } from './records.ts'
import { checkTrigger } from './trigger.ts'

/** The gate of Spaces’ programs; one for each engine. */
export const gate: () => Gate<SpaceAutomation> = perEngine(({ sessions, store }) => {
  const { files, state } = spaces()
  return gateOf<SpaceAutomation>({
    files: files.automations.home,
    put: putRecord,
    get(id) {
      const record = recordOf(id)
      if (!record) throw new Error(`no automation ${id}`)
      return record
    },
    // Outside its folder, so that no file there can approve it.
    approvals: {
      get: approvalOf,
      set: (id, approval) => state.set(`approved:${id}`, approval),
    },
    compile,
    checkTrigger,
    arm,
    disarm,
    changed: ({ space }) => changed(space),
    sessions,
    now: store.now,
  })
})

/** Whether the person’s approval stands for this revision, and they haven’t paused the automation. */
export function isCovered(id: string, revision: number | null): boolean {
  const record = recordOf(id)
  if (!record || record.trashed || record.paused) return false
  return revision !== null && approvalOf(id)?.revision === revision
}

function approvalOf(id: string) {
  return spaces().state.get<Approval | undefined>(`approved:${id}`, undefined)
}
