import { z } from 'zod'
import { defineFunction, missing, present } from '#packages/contracts'
import { inbox } from '../engine/bound.ts'
import { citeRows } from '../engine/cite-rows.ts'
import { plainId } from '../engine/shared.ts'
import { itemView } from '../engine/views/item-view.ts'

export const fn = defineFunction({
  name: 'inbox.item',
  tier: 'read',
  says: 'Read one item in Inbox: who wrote it, all it says, and the messages before it',
  input: z.object({ item: z.string().min(1).describe('its id') }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading an item in Inbox',
    done: (_, { summary }) => summary ?? 'Read an item',
  },
  run({ item }) {
    const id = plainId(item)
    const view = itemView(id)
    const record = inbox().items.get(id)
    if (!view || !record) throw missing('That item isn’t in Inbox.')
    const { kind, sender, account, title } = view.item
    const rows = citeRows([record])
    return {
      summary: kind === 'message' ? `${sender}${account ? ` (${account})` : ''}: ${title}` : title,
      data: present({ ...view, row: rows[0] }),
      rows,
      open: `#/inbox/items/${encodeURIComponent(id)}`,
    }
  },
})
