import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runAddPackage } from '../engine/functions/tools/change-packages.ts'
import { playName } from '../engine/play/play-tools.ts'

export const fn = defineFunction({
  name: 'lab.add_package',
  tier: 'action',
  says: 'Add a package to the bench’s Python, which every experiment uses, or to Node’s global packages. It answers as it starts: env:<tool> in lab.read_blocks shows how it goes',
  input: z.object({
    tool: z.enum(['python', 'node']),
    name: z
      .string()
      .trim()
      .min(1)
      .describe('as its index lists it, such as pandas or tsx; a version may follow'),
  }),
  effect: ['runs', 'changes'],
  asks: true,
  undo: 'lab.remove_package takes it off again.',
  story: {
    doing: ({ tool, name }) => `Adding ${name} to ${playName(tool)}`,
    done: (_, { summary }) => summary || 'Started',
  },
  run: runAddPackage,
})
