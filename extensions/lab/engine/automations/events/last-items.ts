import { problemOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { lab } from '../../state/lab.ts'
import type { LabEvent, LabEventItem } from '../../types/events.ts'

/** Thousands of files may come at once, and each write writes all that the Lab remembers. */
const WAIT_MS = 250

const unwritten = perEngine(() => ({
  items: new Map<LabEvent, LabEventItem>(),
  timer: undefined as NodeJS.Timeout | undefined,
}))

/** What the event told last, also before this start. */
export function lastOf(event: LabEvent): LabEventItem | undefined {
  const { items } = unwritten()
  return items.get(event) ?? lab().h.state.get<LabEventItem | undefined>(lastKey(event), undefined)
}

export function noteLast(event: LabEvent, item: LabEventItem) {
  const notes = unwritten()
  notes.items.set(event, item)
  notes.timer ??= setTimeout(() => {
    if (!lab().closed.aborted) writeLast()
  }, WAIT_MS).unref()
}

/** At once, for the Lab’s stop. */
export function writeLast() {
  const { h, log } = lab()
  const notes = unwritten()
  clearTimeout(notes.timer)
  notes.timer = undefined
  try {
    for (const [event, item] of notes.items) {
      h.state.set(lastKey(event), item)
      notes.items.delete(event)
    }
  } catch (error) {
    log('lab: what happened last wasn’t written down', problemOf(error))
  }
}

function lastKey(event: LabEvent) {
  return `automation-last:${event}`
}
