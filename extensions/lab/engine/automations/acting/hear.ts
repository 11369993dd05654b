import { problemOf } from '#packages/contracts'
import { lab } from '../../state/lab.ts'
import type { LabAutomation } from '../../types/automations.ts'
import type { LabEvent, LabEventItem } from '../../types/events.ts'
import { eventOf, matches, whensOf } from '../events/whens.ts'
import { isOn } from '../records/gate.ts'
import { automations } from '../records/records.ts'
import { act } from './act.ts'

const DISK_MS = 10

/** Has every automation act that is on and listens to it. */
export function hear(event: LabEvent, item: LabEventItem) {
  const { e, log } = lab()
  // A copied home’s automations wait until it works here.
  if (!e.computer.isOwn()) return
  for (const record of automations()) {
    try {
      if (!listens(record, event, item) || !isOn(record)) continue
      const on = `on ${itemName(item) ?? event}`
      // It may have been off meanwhile, and on again, or listen to something else.
      void act(record.id, (current) =>
        listens(current, event, item) ? { item, event, on } : undefined,
      )
    } catch (error) {
      log(`lab: “${record.title}” wasn’t told of ${event}`, problemOf(error))
    }
  }
}

function listens(record: LabAutomation, event: LabEvent, item: LabEventItem) {
  if (item.at < heardFrom(record)) return false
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
