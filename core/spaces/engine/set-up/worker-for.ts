import { type By, TessaryError } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { spaces } from '../bound.ts'
import { AGENT_ROLE } from '../shared.ts'
import { keptBy } from './picks.ts'

/** Who writes a change: whom the call names, else the composer’s pick, else the default. Throws 400. */
export function workerFor(by: By | undefined, automation: string): Worker {
  const { who, library } = spaces().e.models
  const { app, role } = AGENT_ROLE
  const kept = by ? undefined : keptBy(automation)
  if (!kept?.model && !kept?.helper) return who.must(app, role, by ?? kept)
  const worker = who(app, role, kept)
  if (!('refused' in worker)) return worker
  const name = (kept.model && library.resolve(kept.model)?.name) || kept.model || kept.helper
  throw new TessaryError(`This automation’s pick, ${name}, can’t run now. ${worker.refused}`, {
    fix: [worker.fix, 'Or pick another in its composer.'].filter(Boolean).join(' '),
    status: 400,
  })
}
