import { setImmediate as nextTurn } from 'node:timers/promises'
import { inbox } from '../bound.ts'
import { thingId } from '../shared.ts'
import { AT, NEWEST_FIRST } from './order.ts'
import { thingOf } from './thing.ts'

const PAGE = 1_000

/**
 * Lists every item as a thing again where the newest one is none: looks of before listed nothing,
 * and an end between the writing of an item and its thing leaves one out.
 */
export async function listMissingThings() {
  const { closed, e, items } = inbox()
  const [newest] = items.find('1=1', [], NEWEST_FIRST, 1)
  if (!newest || e.things.get(thingId(newest.id))) return

  let page = [newest]
  for (let last = newest; page.length > 0; last = page.at(-1) ?? last) {
    e.things.addAll(page.map(thingOf))
    await nextTurn()
    if (closed.aborted) return
    const { at, id } = last
    page = items.find(`${AT} <= ? and (${AT} < ? or id < ?)`, [at, at, id], NEWEST_FIRST, PAGE)
  }
}
