import { notBuilt } from '../../not-built.ts'
import type { LabEvent, LabEventItem } from '../../types/events.ts'

/** Has every automation act that is on and listens to it. */
export function hear(event: LabEvent, item: LabEventItem) {
  notBuilt('acting on an event', event, item)
}
