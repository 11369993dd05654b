import { perEngine } from '#packages/engine'
import { lab } from '../../state/lab.ts'
import type { LabAutomation } from '../../types/automations.ts'
import type { LabEvent, LabEventItem } from '../../types/events.ts'
import { eventOf, matches, whensOf } from '../events/whens.ts'
import { act } from './act.ts'

const WAITING = 'automation-waiting'
const DISK_MS = 10

/** Something that an automation acts on when those before it are done. */
interface WaitingAct {
  automation: string
  event: LabEvent
  item: LabEventItem
  /** Of a file that was there already: the On that asked for it. It rings nobody. */
  since?: number | undefined
}

const waiting = perEngine(() => new Set<WaitingAct>())

export function actOn(next: WaitingAct) {
  const { automation, event, item, since } = next
  const options = { event, item, on: `on ${itemName(item) ?? event}`, backlog: since !== undefined }
  waiting().add(next)
  const ended = act(automation, (record) => {
    waiting().delete(next)
    // It may have been off meanwhile, and on again, or listen to something else.
    return isMeant(record, next) ? options : undefined
  })
  void ended.then(() => waiting().delete(next))
}

/** For the Lab’s stop: what wasn’t begun goes on at the next start. */
export function keepWaiting() {
  const acts = [...waiting()]
  if (acts.length > 0) lab().h.state.set(WAITING, acts)
}

export function goOnWaiting() {
  const { state } = lab().h
  const acts = state.get<WaitingAct[]>(WAITING, [])
  if (acts.length === 0) return
  for (const next of acts) actOn(next)
  state.del(WAITING)
}

/** Whether an automation listens to it, and was on by then. */
export function isMeant(
  record: LabAutomation,
  { event, item, since }: Omit<WaitingAct, 'automation'>,
): boolean {
  const isTimely = since === undefined ? item.at >= heardFrom(record) : since === record.since
  if (!isTimely) return false
  return whensOf(record.trigger).some((when) => eventOf(when) === event && matches(when, item))
}

/** From when on things are new to it. A disk tells a file’s time some milliseconds late. */
export function heardFrom({ since = 0 }: LabAutomation): number {
  return since - DISK_MS
}

/** What the item is called, in the words of whoever raised it. */
export function itemName(item: LabEventItem): string | undefined {
  return [item.name, item.title].find(
    (name): name is string => typeof name === 'string' && name !== '',
  )
}
