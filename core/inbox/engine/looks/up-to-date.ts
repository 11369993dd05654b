import { problemOf } from '#packages/contracts'
import type { Attachment } from '#packages/engine'
import { inbox } from '../bound.ts'
import { keptItem } from '../items/kept-item.ts'
import { ACCOUNT, AT, NO_ATTACHMENTS } from '../items/order.ts'
import { CARRIED_DAYS, CARRIED_PAGE, serviceName } from '../shared.ts'
import type { Look, LookedAt } from './keep-all.ts'

const DAY_MS = 24 * 60 * 60_000

/**
 * Asks what messages carry that are from before the Inbox kept that, some at each look. Answers how
 * many it learned of.
 */
export async function upToDate({ source }: Look, { service, account, sole }: LookedAt) {
  const { e, closed, items } = inbox()
  if (e.flow) return 0
  const own = account ?? ''
  const where = `service = ? and ${NO_ATTACHMENTS} and ${ACCOUNT} in (?, ?)`
  const params = [service, own, sole ? '' : own]
  const pending = items.find(
    `${where} and ${AT} > ?`,
    [...params, e.store.now() - CARRIED_DAYS * DAY_MS],
    `${AT} desc, id`,
    CARRIED_PAGE,
  )

  const name = account ?? serviceName(service)
  let carried: Record<string, Attachment[]> | undefined
  try {
    if (source.carried && !pending.length) return 0
    carried = await source.carried?.(service, account, pending.map(keptItem))
  } catch (error) {
    closed.throwIfAborted()
    const { line } = problemOf(error)
    e.log(`inbox: what the kept items of ${name} carry wasn’t read; the next look asks again`, line)
    return 0
  }
  if (!carried) {
    // The service can’t say, so it isn’t asked again.
    const nothing = "json_set(json, '$.attachments', json_array())"
    items.run(`update @t set json = ${nothing} where ${where}`, ...params)
    return 0
  }

  const learned = pending.flatMap(({ id, ref }) => {
    const item = items.get(id)
    const attachments = carried[ref]
    return item && !item.attachments && attachments ? [{ ...item, attachments }] : []
  })
  items.batch(() => learned.forEach(items.put))
  if (learned.length) {
    e.log(`inbox: ${learned.length} kept items of ${name} brought up to date with what they carry`)
  }
  return learned.length
}
