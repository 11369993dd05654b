import { z } from 'zod'
import { byInput, byOf, defineFunction, HELPER_IDS, legacy, present } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { targetsSaid } from '../engine/asks/targets-said.ts'
import { targetsInput } from '../engine/folder/targets.ts'
import { buildDesign } from '../engine/sharing/build.ts'

export const fn = defineFunction({
  name: 'design.build',
  tier: 'action',
  says: `Build a design in Code: Code looks first, anywhere on this ${platformWords().computer}, and asks you where it should go (the folder it is about, one of your Code projects, a new project), then builds it there from a build brief (where the design is, its targets, each screen’s code, the colours) with pictures of the screens; or straight in a place you name; or only open the design in Code`,
  input: z.object({
    project: z.string().min(1),
    request: z.string().optional().describe('the person’s words: the brief’s last line'),
    targets: targetsInput().optional().describe('all when none'),
    screens: z.array(z.string()).optional().describe('screen ids; all when none'),
    in: z
      .string()
      .optional()
      .describe(
        '"ask" (Code looks first, then asks), "here" (in the design), or a Code project’s id',
      ),
    open: z.boolean().optional().describe('only open the design in Code'),
    by: byInput,
    helper: legacy(z.enum(HELPER_IDS).optional()),
  }),
  effect: ['changes'],
  who: { app: 'code', role: 'changes' },
  neighbours: ['code.project', 'code.change'],
  story: {
    doing({ open, in: place = 'ask' }) {
      if (open) return 'Opening a design in Code'
      return place === 'ask' ? 'Asking Code where to build a design' : 'Building a design in Code'
    },
    done: (_, { summary }) => summary || 'Sent to Code',
  },
  run({ request, targets, by, helper, ...input }, ctx) {
    return buildDesign(
      present({
        ...input,
        words: request?.trim() || undefined,
        targets: targets && targetsSaid(targets),
        by: byOf(present({ by, helper })),
      }),
      ctx,
    )
  },
})
