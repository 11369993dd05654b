import { type FunctionContext, present, problemOf, type Task } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideAccounts } from '#packages/functions'
import type { Worker } from '#packages/models'
import { makeId } from '#packages/store'
import { inbox } from '../bound.ts'
import { thingOf } from '../items/thing.ts'
import { titleOf } from '../items/title.ts'
import type { InboxItem } from '../types.ts'
import { workOn } from './work-on.ts'

const TITLE_MOST = 80

/** By task: the run of its agent’s turn, while that goes. */
const going = perEngine(() => new Map<string, string>())

/**
 * Has the Inbox’s agent start the next step of a message, or what the person said. Answers the task
 * at once; the agent works on, and ends the call’s run with the task.
 */
export function startFollow(
  ctx: FunctionContext,
  item: InboxItem,
  worker: Worker,
  said?: string,
): Task {
  const { closed, e, items } = inbox()
  const thing = thingOf(item)
  // Half of a character that takes two places would show as a box.
  const title = said?.slice(0, TITLE_MOST).replace(/[\uD800-\uDBFF]$/, '')
  const task = ctx.tasks.add(
    present({
      id: makeId('t'),
      app: 'inbox',
      title: title ?? item.follow?.label ?? `A next step for ${titleOf(item)}`,
      now: 'Starting',
      for: item.from.name ? `${item.from.name}’s message` : undefined,
      open: thing.open,
    }),
  )
  if (!ctx.things.get(thing.id)) ctx.things.add(thing)
  items.put({ ...(items.get(item.id) ?? item), task: task.id })

  const run = ctx.run.id
  going().set(task.id, run)
  outsideAccounts(() => workOn({ task, run, item, worker, said }))
    .catch((error) => {
      if (!closed.aborted) e.log('inbox.follow_up: the agent failed', problemOf(error))
    })
    .finally(() => going().delete(task.id))
  return task
}

/** Ends the turn that this task stands for, and with it the task’s run. */
export function stopFollow(task: string): void {
  const run = going().get(task)
  if (run) inbox().e.runs.stop(run)
}
