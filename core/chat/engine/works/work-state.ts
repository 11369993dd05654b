import type { Run, Task } from '#packages/contracts'
import type { Work } from '#packages/parts/src/chat/items.ts'

/** How a task stands on its work card, which shows `waiting` beside the state. */
export function workStateOfTask({ state }: Pick<Task, 'state'>): Work['state'] {
  return state === 'waiting' ? 'working' : state
}

export function workStateOfRun({ state }: Pick<Run, 'state'>): Work['state'] {
  if (state === 'worked') return 'done'
  if (state === 'failed') return 'failed'
  return state === 'stopped' || state === 'interrupted' ? 'stopped' : 'working'
}

/** The work was cut off by an engine’s end. */
export function cutOff(work: { task?: Task; run?: Run }): boolean {
  return Boolean(work.task?.interrupted) || work.run?.state === 'interrupted'
}
