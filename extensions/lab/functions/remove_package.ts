import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runRemovePackage } from '../engine/functions/tools/change-packages.ts'
import { playName } from '../engine/play/play-tools.ts'

export const fn = defineFunction({
  name: 'lab.remove_package',
  tier: 'action',
  says: 'Remove a package from the bench’s Python, which every experiment uses, or from Node’s global packages. It answers as it starts: env:<tool> in lab.read_blocks shows how it goes',
  input: z.object({
    tool: z.enum(['python', 'node']),
    name: z.string().trim().min(1).describe('as its index lists it'),
  }),
  effect: ['runs', 'changes'],
  asks: true,
  undo: 'lab.add_package adds it again.',
  story: {
    doing: ({ tool, name }) => `Removing ${name} from ${playName(tool)}`,
    done: (_, { summary }) => summary || 'Started',
  },
  run: runRemovePackage,
})
