import { setImmediate as nextTurn } from 'node:timers/promises'
import { perEngine } from '#packages/engine'
import { inbox } from '../../bound.ts'
import { AT, OLDEST_FIRST } from '../../items/order.ts'
import { READ_OF } from '../../shared.ts'
import type { InboxAutomation, InboxItem } from '../../types.ts'
import { listenedOf } from '../events/declared-events.ts'
import { matches, mayMatch } from '../events/filters.ts'
import { toldByRead } from '../events/origin-read.ts'
import { isEvent } from '../events/raised-events.ts'
import { changedAutomation } from '../records/gate.ts'
import { actOn, automationNow } from './act-on.ts'
import { isMarked } from './marks.ts'
import { enqueue } from './queues.ts'

/** One way through the messages that were here before an automation was on. */
export interface BacklogPass {
  stopped?: true
  done: number
  of: number
}

export interface Backlog {
  rows: Pick<InboxItem, 'id' | 'at'>[]
  /** Some of them only a read of their origin can tell: the count is an estimate. */
  about: boolean
}

/** How many messages are read at once. */
const PAGE = 1_000

const passes = perEngine(() => new Map<string, BacklogPass>())

export function passOf(automation: string): BacklogPass | undefined {
  return passes().get(automation)
}

/** The messages already here that the automation would act on, the oldest first. */
export async function backlogOf({ id, trigger, since = 0 }: InboxAutomation): Promise<Backlog> {
  const listened = listenedOf(trigger)
  const backlog: Backlog = { rows: [], about: false }
  for await (const item of keptSince(
    since,
    listened.flatMap(({ event }) => servicesOf(event)),
  )) {
    if (isMarked(item, id)) continue
    const its = listened.filter(({ event }) => isEvent(item, event))
    const decidable = its.filter(
      ({ event, when }) => !toldByRead(event, Object.keys(when.filters), item),
    )
    const sure = decidable.some((one) => matches(one, item))
    if (!sure && !its.some((one) => !decidable.includes(one) && mayMatch(one, item))) continue
    backlog.rows.push({ id: item.id, at: item.at })
    backlog.about ||= !sure
  }
  return backlog
}

/** Acts on them as on new messages, but rings nobody. Another pass of the automation ends. */
export function startPass(automation: string, { rows }: Backlog) {
  stopPass(automation)
  const pass: BacklogPass = { done: 0, of: rows.length }
  passes().set(automation, pass)
  enqueue(automation, async () => {
    try {
      for (const { id } of rows) {
        if (pass.stopped || !automationNow(automation)) break
        await actOn(automation, id, { backlog: true })
        pass.done++
        changedAutomation(automation)
      }
    } finally {
      if (passes().get(automation) === pass) passes().delete(automation)
      if (!inbox().closed.aborted) changedAutomation(automation)
    }
  })
}

/** The message that it is at is done to its end. */
export function stopPass(automation: string) {
  const pass = passes().get(automation)
  if (pass) pass.stopped = true
}

/** Page by page, so that years of messages hold up nobody. */
async function* keptSince(since: number, services: string[]): AsyncGenerator<InboxItem> {
  const { items, closed } = inbox()
  let from = { at: since, id: '' }
  while (services.length > 0) {
    const page = items.find(
      `${AT} >= ? and (${AT} > ? or id > ?)`,
      [from.at, from.at, from.id],
      OLDEST_FIRST,
      PAGE,
    )
    yield* page.filter(({ service }) => services.includes(service))
    const last = page.at(-1)
    if (!last || page.length < PAGE) return
    from = last
    await nextTurn()
    closed.throwIfAborted()
  }
}

function servicesOf({ origin }: { origin: string }) {
  return [origin, ...(READ_OF[origin] ?? [])]
}
