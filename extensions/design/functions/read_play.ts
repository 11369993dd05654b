import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { asTarget } from '#packages/parts/src/design/devices.ts'
import { themeInput } from '../engine/asks/inputs.ts'
import { targetInput } from '../engine/folder/targets.ts'
import { readPlay } from '../engine/sharing/read-play.ts'

export const fn = defineFunction({
  name: 'design.read_play',
  tier: 'tool',
  says: 'A design’s screens to play live: its targets, and each screen with the targets it is on and its live address',
  input: z.object({
    project: z.string().min(1),
    on: targetInput().optional().describe('the target to open on'),
    theme: themeInput,
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading a design to play',
    done: (_, { summary }) => summary || 'Read',
  },
  run: ({ project, on, theme }) => readPlay(project, asTarget(on), theme),
})
