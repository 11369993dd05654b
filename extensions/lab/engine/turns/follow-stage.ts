import type { OnStage } from '#packages/agent'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import type { LiveTurn } from '../types/thread.ts'

/** Shows what a turn does now: on its task, in the window, and with its last card in the chat that asked. */
export function followStage(turn: LiveTurn, ...[{ now }, set]: Parameters<OnStage>) {
  const { experiment, task: id, lastCard } = turn
  const { tasks } = lab().e
  if (lastCard) set.extra({ lab: { experiment, card: lastCard } })
  const task = id === undefined ? undefined : tasks.get(id)
  if (now && task?.state === 'working' && task.now !== now) tasks.update(task.id, { now })
  changed('thread', experiment, true)
}
