import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { namedSpace, spaceWords } from '../engine/asked/named-space.ts'
import { deleteSpace } from '../engine/deleting/delete-space.ts'

export const fn = defineFunction({
  name: 'spaces.delete',
  tier: 'action',
  says: 'Delete a space. What it claims stays in its apps, unless alsoContent: then what only it claims is deleted too (messages leave Inbox and stay in their service).',
  input: z.object({
    space: z.string().min(1).describe('its id or name'),
    alsoContent: z.boolean().optional(),
  }),
  effect: ['changes', 'deletes'],
  asks: true,
  story: {
    // It stands there while the person is still asked.
    doing: ({ space }) => `Deleting the space ${spaceWords(space)}`,
    done: (_, { summary }) => summary ?? 'Deleted a space',
  },
  run: ({ space, alsoContent = false }, ctx) => deleteSpace(namedSpace(space), alsoContent, ctx),
})
