import { problemOf } from '#packages/contracts'
import { makeId } from '#packages/store'
import { lab } from '../../state/lab.ts'
import type { LabAutomation } from '../../types/automations.ts'
import type { LabEventItem, WaitingAct } from '../../types/events.ts'
import { eventOf, matches, whensOf } from '../events/whens.ts'
import { act } from './act.ts'

const DISK_MS = 10

/** Has an automation act on something when what it does before is done, in the next start if need be. */
export function actOn(next: Omit<WaitingAct, 'id'>) {
  const row: WaitingAct = { ...next, id: makeId('la') }
  orTell(() => lab().h.data.lab_acts.put(row))
  begin(row)
}

/** Gives the work that goes on with what an engine before this one had still to do. */
export function leftActs(): () => void {
  const acts = lab().h.data.lab_acts.all()
  return () => {
    for (const next of acts) begin(next)
  }
}

function begin({ id, automation, ...next }: WaitingAct) {
  const { event, item, since } = next
  const { lab_acts: acts } = lab().h.data
  const options = { event, item, on: `on ${itemName(item) ?? event}`, backlog: since !== undefined }
  const ended = act(automation, (record) => {
    // Before it acts: one that is cut off isn’t done again.
    acts.del(id)
    // It may have been off meanwhile, and on again, or listen to something else.
    return isMeant(record, next) ? options : undefined
  })
  // It may be off now, or removed.
  void ended.then(() => {
    if (!lab().closed.aborted) orTell(() => acts.del(id))
  })
}

/** On a full disk it acts all the same. */
function orTell(write: () => void) {
  try {
    write()
  } catch (error) {
    lab().log('lab: what automations have still to do wasn’t written down', problemOf(error))
  }
}

/** Whether an automation listens to it, and was on by then. */
export function isMeant(
  record: LabAutomation,
  { event, item, since }: Omit<WaitingAct, 'id' | 'automation'>,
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
