import type { FunctionContext, Task } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** Answers the task at once; the agent works on. */
export function startFollow(
  _ctx: FunctionContext,
  _item: InboxItem,
  _worker: Worker,
  _said?: string,
): Task {
  return notHereYet('startFollow')
}

export function stopFollow(_task: string): void {
  notHereYet('stopFollow')
}
