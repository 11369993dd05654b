import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { namedSpace, spaceWords } from '../engine/asked/named-space.ts'
import { pageInWords } from '../engine/asked/page-in-words.ts'

export const fn = defineFunction({
  name: 'spaces.get',
  tier: 'read',
  says: 'One space: its card, what it claims, its sources, what runs on its own for it, and where it was mentioned',
  input: z.object({ space: z.string().min(1).describe('its id or name') }),
  effect: ['reads'],
  story: {
    doing: ({ space }) => `Looked in ${spaceWords(space)}`,
    done: (_, { summary }) => summary ?? 'Looked in a space',
  },
  run: ({ space }) => pageInWords(namedSpace(space)),
})
