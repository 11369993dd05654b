import { z } from 'zod'
import {
  badInput,
  byInput,
  byOf,
  defineFunction,
  type FunctionContext,
  TASK_JOB,
} from '#packages/contracts'
import { inbox } from '../engine/bound.ts'
import { startFollow } from '../engine/follow-ups/follow-ups.ts'
import { theMessage } from '../engine/items/named-items.ts'
import { serviceName } from '../engine/shared.ts'
import type { InboxItem } from '../engine/types.ts'

const FOLLOW_UPS = { app: 'inbox', role: 'agent' }

export const fn = defineFunction({
  name: 'inbox.follow_up',
  tier: 'action',
  says: 'Start the next step of a message in the extension where it belongs: the one Inbox proposes, or the action you name',
  input: z.object({
    item: z.string().min(1).describe('its id'),
    action: z.string().trim().min(1).optional().describe('what to start, in words'),
    by: byInput,
  }),
  effect: ['changes'],
  who: FOLLOW_UPS,
  story: {
    doing: () => 'Starting the next step of a message',
    done: (_, { summary }) => summary ?? 'Started',
  },
  background: TASK_JOB,
  async run({ item: id, action, ...input }, ctx) {
    const read = () => {
      const item = theMessage(id, ctx.caller)
      return { item, begun: alreadyOn(item, ctx) }
    }
    const { item, begun } = read()
    if (begun) return begun
    const proposed = action ? undefined : item.follow?.app
    if (!action && !proposed) {
      throw badInput('Inbox has no next step for this one.', { fix: 'Say which step to start.' })
    }

    const worker = await inbox().e.models.who.start(ctx, FOLLOW_UPS, byOf(input))
    // Somebody else may have started it while the worker was found.
    const latest = read()
    if (latest.begun) return latest.begun
    const task = startFollow(ctx, latest.item, worker, action)
    return {
      summary: `Starting${proposed ? ` it in ${serviceName(proposed)}` : ''}: ${task.title}`,
      task: task.id,
      open: proposed ? `#/${proposed}` : task.open,
    }
  },
})

/** A card that named the task would leave this call’s run open: only the first one ends with it. */
function alreadyOn({ task: id }: InboxItem, { tasks }: FunctionContext) {
  const task = id === undefined ? undefined : tasks.get(id)
  if (task?.state !== 'working' && task?.state !== 'waiting') return undefined
  return { summary: `Already on it: ${task.title}`, open: task.open, data: { task: task.id } }
}
