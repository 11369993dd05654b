import { isRecord } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { markForYou, whyLine } from './for-you.ts'

const OLD_TABLE = 'inbox_for_you'

/**
 * Moves the lines of For You’s old table to their messages, once. Those that were done, came from a
 * space or whose automation is gone are dropped.
 */
export function oldRowsOnce(automationThere: (id: string) => boolean) {
  const { e, items, memory } = inbox()
  if (memory) return
  const rows = oldRows()
  if (!rows) return

  let marked = 0
  items.batch(() => {
    for (const { item: id, done, host, automation, why, line, at } of rows) {
      const item = typeof id === 'string' ? items.get(id) : undefined
      const by = isRecord(automation) ? automation.id : automation
      if (!item || item.mine || item.foryou || done || host === 'spaces') continue
      if (typeof by !== 'string' || !by || !automationThere(by)) continue
      markForYou(item, by, whyLine(why) || whyLine(line), typeof at === 'number' ? at : undefined)
      marked++
    }
    e.store.dropStray([OLD_TABLE])
  })
  if (!rows.length) return
  e.log(
    `inbox: For You is a feed now: ${marked} of notify's old lines became messages in For You, ${rows.length - marked} dropped (done, from a space, or from an automation that is gone)`,
  )
}

/** Undefined where there is no such table. */
function oldRows(): Record<string, unknown>[] | undefined {
  try {
    const rows = inbox().e.store.db.data.prepare(`select json from ${OLD_TABLE} order by rowid`)
    return rows.all().map(({ json }) => JSON.parse(String(json)))
  } catch {
    return undefined
  }
}
