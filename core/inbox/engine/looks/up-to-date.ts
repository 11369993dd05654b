import { problemOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { keptItem } from '../items/kept-item.ts'
import { ACCOUNT, AT, NO_ATTACHMENTS } from '../items/order.ts'
import { CARRIED_DAYS, CARRIED_PAGE, serviceName } from '../shared.ts'
import type { Look, LookedAt } from './keep-all.ts'

const DAY_MS = 24 * 60 * 60_000

/** Asks what older messages carry, for those from before the Inbox kept that. Answers how many it learned. */
export async function upToDate({ source }: Look, { service, account, sole }: LookedAt) {
  const { e, closed, items } = inbox()
  if (e.flow) return 0
  const name = account ?? serviceName(service)
  const where = `service = ? and ${NO_ATTACHMENTS} and ${ACCOUNT} in (?, ?)`
  const own = account ?? ''
  const params = [service, own, sole ? '' : own]

  /** The service can’t say: it isn’t asked again. */
  const settle = () =>
    items.run(
      `update @t set json = json_set(json, '$.attachments', json_array()) where ${where}`,
      ...params,
    )

  const youngest = e.store.now() - CARRIED_DAYS * DAY_MS
  const asked = items.find(
    `${where} and ${AT} > ?`,
    [...params, youngest],
    `${AT} desc, id`,
    CARRIED_PAGE,
  )
  if (!source.carried) settle()
  if (!source.carried || !asked.length) return 0

  try {
    const carried = await source.carried(service, account, asked.map(keptItem))
    if (!carried) {
      settle()
      return 0
    }
    const learned = asked.flatMap(({ id, ref }) => {
      const item = items.get(id)
      const attachments = Object.hasOwn(carried, ref) ? carried[ref] : undefined
      return item && !item.attachments && attachments ? [{ ...item, attachments }] : []
    })
    items.batch(() => learned.forEach(items.put))
    if (learned.length) {
      e.log(
        `inbox: ${learned.length} kept items of ${name} brought up to date with what they carry`,
      )
    }
    return learned.length
  } catch (error) {
    closed.throwIfAborted()
    const { line } = problemOf(error)
    e.log(`inbox: what the kept items of ${name} carry wasn’t read; the next look asks again`, line)
    return 0
  }
}
