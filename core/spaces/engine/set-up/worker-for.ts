import { type By, TessaryError } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { spaces } from '../bound.ts'
import { AGENT_ROLE } from '../shared.ts'
import { keptBy } from './picks.ts'

/** Who writes a change: whom the call names, else the composer’s pick, else the default. Throws 400. */
export function workerFor(by: By | undefined, automation: string): Worker {
  const { who, library } = spaces().e.models
  const { app, role } = AGENT_ROLE
  const pick = by ? undefined : keptBy(automation)
  if (!pick?.model && !pick?.helper) return who.must(app, role, by ?? pick)
  const worker = who(app, role, pick)
  if (!('refused' in worker)) return worker
  const name = (pick.model && library.resolve(pick.model)?.name) || pick.model || pick.helper
  throw new TessaryError(`This automation’s pick, ${name}, can’t run now. ${worker.refused}`, {
    fix: [worker.fix, 'Or pick another in its composer.'].filter(Boolean).join(' '),
    status: 400,
  })
}
