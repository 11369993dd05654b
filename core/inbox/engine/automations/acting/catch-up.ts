import { enqueue } from '#packages/programs'
import { inbox } from '../../bound.ts'
import { FIRST_LOOK_MS } from '../../shared.ts'
import type { InboxAutomation } from '../../types.ts'
import { host } from '../host.ts'
import { automationNow } from './act-on.ts'
import { type BacklogRow, backlogOf, startPass } from './backlog.ts'
import { heardUntil, noteHeard } from './heard.ts'
import { actOnAll, eachOn } from './tell-automations.ts'

/** At the start: the messages that still waited for an automation when the engine ended. */
export function catchUp(): void {
  eachOn(({ id }) => enqueue(host(), id, () => goOn(id)))
}

async function goOn(id: string) {
  const automation = automationNow(id)
  if (!automation) return
  // It was turned on before this was kept: nobody knows which messages it left, and why.
  if (automation.onAt === undefined && heardUntil(id) === undefined) {
    return noteHeard(id, inbox().e.store.now())
  }
  const { onAt = 0, passing, since = 0 } = automation
  // What is kept after a time may be older, but no older than a first look reaches.
  const reach = (heardUntil(id) ?? onAt) - FIRST_LOOK_MS
  const backlog = await backlogOf({
    ...automation,
    since: passing ? since : Math.max(since, reach),
  })
  if (passing) {
    const rows = backlog.rows.filter(({ at, seen }) => Math.max(at, seen) < onAt)
    startPass(id, { ...backlog, rows })
  }
  await actOnAll(
    id,
    backlog.rows.filter((row) => isNewTo(automation, row)),
  )
}

function isNewTo({ id, onAt = 0 }: InboxAutomation, { at, seen, history }: BacklogRow): boolean {
  if (history) return false
  return seen > (heardUntil(id) ?? onAt) || (heardUntil(id) === undefined && at >= onAt)
}
