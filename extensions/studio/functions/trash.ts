import { z } from 'zod'
import { badInput, count, defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { askToEmpty } from '../engine/actions/ask-to-empty.ts'
import { restore } from '../engine/actions/restore.ts'
import { trashItems } from '../engine/actions/trash-items.ts'
import { idOf } from '../engine/library/item-of.ts'

const { trash } = platformWords()

const DOING = {
  trash: `Moving to ${trash}`,
  restore: `Restoring from ${trash}`,
  empty: `Emptying ${trash}`,
}

export const fn = defineFunction({
  name: 'studio.trash',
  tier: 'action',
  says: `Move Library items to ${trash}, restore them, or empty ${trash} for good`,
  input: z.object({
    action: z.enum(['trash', 'restore', 'empty']),
    items: z.array(z.string().min(1)).max(10_000).optional().describe('their ids'),
  }),
  effect: ['changes', 'deletes'],
  asks: true,
  story: {
    doing: ({ action }) => DOING[action],
    done: (_, { summary }) => summary ?? 'Done',
  },
  undo: `Restore them from ${trash} (until it is emptied).`,
  async run({ action, items = [] }, ctx) {
    if (action === 'empty') return askToEmpty(ctx)
    if (items.length === 0) throw badInput('Say which items.')
    const ids = [...new Set(items.map(idOf))]
    const move = action === 'trash' ? trashItems : restore
    const done = await move(ids, ctx.run.stopped)
    const words = action === 'trash' ? `Moved to ${trash}` : 'Restored'
    return { summary: `${words}: ${count(done.length, 'item')}`, data: { items: done } }
  },
})
