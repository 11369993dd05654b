import { perEngine } from '#packages/engine'
import { type Gate, gateOf } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { changed } from '../bound.ts'
import { arm, disarm } from './arm.ts'
import { compile } from './compile.ts'
import { decided, homeOf, putRecord, recordOf } from './records.ts'
import { checkTrigger } from './trigger.ts'

/** The gate of Spaces’ programs; one for each engine. */
export const gate: () => Gate<SpaceAutomation> = perEngine(({ sessions, store }) => {
  return gateOf<SpaceAutomation>({
    files: homeOf,
    put: putRecord,
    get(id) {
      const record = recordOf(id)
      if (!record) throw new Error(`no automation ${id}`)
      return record
    },
    approvals: decided().approvals,
    compile,
    checkTrigger,
    arm,
    disarm,
    changed: ({ space }) => changed(space),
    sessions,
    now: store.now,
  })
})
