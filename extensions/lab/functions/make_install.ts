import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runMakeInstall } from '../engine/functions/tools/make-install.ts'
import { playName } from '../engine/play/play-tools.ts'

export const fn = defineFunction({
  name: 'lab.make_install',
  tier: 'action',
  says: 'Install a tool or program of Lab’s catalogue on this computer, by the first of its ways that is here or the one named. It answers as it starts: install:<tool> in lab.read_blocks shows how it goes',
  input: z.object({
    tool: z.string().min(1).describe('its id in the catalogue'),
    way: z.string().min(1).optional().describe('the id of a way, such as brew'),
  }),
  effect: ['runs', 'changes'],
  asks: true,
  undo: 'Take it off as its installer does.',
  story: {
    doing: ({ tool }) => `Installing ${playName(tool)}`,
    done: (_, { summary }) => summary || 'Started',
  },
  run: runMakeInstall,
})
