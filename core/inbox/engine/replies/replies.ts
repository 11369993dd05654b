import type { Job } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** The handler of "inbox.send" jobs. */
export function sendJob(_payload: unknown, _job: Job): Promise<void> {
  return notHereYet('sendJob')
}

/** Takes back a reply that isn’t being sent yet: its job is cancelled and its run stopped. Answers the item without it, or as it was. */
export function takeBack(_item: InboxItem): InboxItem {
  return notHereYet('takeBack')
}
