import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { objectWords } from '../engine/files/file-tools.ts'
import { runReadBlocks } from '../engine/functions/lines/read-blocks.ts'
import { SESSION_TOOL } from '../engine/play/session/session-tool.ts'

export const fn = defineFunction({
  name: 'lab.read_blocks',
  tier: 'read',
  says: 'Read a Lab tool’s card as the person sees it: each line typed, what came back, its time and whether it failed; the Terminal’s screen as one block, and what scrolled off. With `last` only so many blocks, with `experiment` that experiment’s own card',
  input: z.object({
    tool: SESSION_TOOL,
    experiment: z.string().min(1).optional(),
    last: z.number().int().positive().optional(),
  }),
  effect: ['reads'],
  story: {
    doing: ({ tool }) => `Reading ${objectWords(tool)}’s card`,
    done: (_, { summary }) => summary || 'Read it',
  },
  run: runReadBlocks,
})
