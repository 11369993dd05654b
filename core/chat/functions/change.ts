import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { bound } from '../engine/bound.ts'
import type { ChatRecord } from '../engine/chats/rows.ts'

const input = z.object({
  chat: z.string().min(1),
  title: z.string().optional(),
  pinned: z.boolean().optional(),
  archived: z.boolean().optional(),
})

export const fn = defineFunction({
  name: 'chat.change',
  tier: 'action',
  says: 'Rename a chat, pin it, archive it, or undo either',
  input,
  effect: ['changes'],
  story: { doing: () => 'Changing a chat', done: (_, { summary }) => summary ?? 'Changed a chat' },
  run({ chat: id, title, pinned, archived }) {
    const { chats } = bound().loop
    const chat = chats.get(id)
    if (!chat || chat.gone) throw missing('No such chat.')
    if (title !== undefined) chats.rename(id, title)
    const changed =
      chats.update(id, {
        ...(pinned === undefined ? {} : { pinned: pinned || undefined }),
        ...(archived === undefined ? {} : { archived: archived || undefined }),
        ...(archived ? { pinned: undefined } : {}),
      }) ?? chat
    return {
      summary: changeInWords(changed, { title, pinned }),
      open: `#/chat/${id}`,
      data: chats.summary(changed),
    }
  },
})

function changeInWords(
  { title, archived }: ChatRecord,
  given: Pick<z.output<typeof input>, 'title' | 'pinned'>,
) {
  if (given.title !== undefined) return `Renamed it “${title}”`
  if (given.pinned !== undefined) return `${given.pinned ? 'Pinned' : 'Unpinned'} “${title}”`
  return archived ? `Archived “${title}”` : `“${title}” is back in your chats`
}
