import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runSendOpen } from '../engine/functions/tools/send-open.ts'
import { playName } from '../engine/play/play-tools.ts'

export const fn = defineFunction({
  name: 'lab.send_open',
  tier: 'action',
  says: 'Open a Lab tool that runs in its own window (obsidian, postman, insomnia, bruno, altair, hoppscotch) on this computer: its place in Lab’s Documents is made the first time (Obsidian’s vault, Bruno’s collection), and the app starts on it',
  input: z.object({ tool: z.string().min(1) }),
  effect: ['runs', 'changes'],
  asks: true,
  undo: 'Quit the app as you usually do; its place stays in Documents.',
  story: {
    doing: ({ tool }) => `Opening ${playName(tool)}`,
    done: (_, { summary }) => summary || 'Opened',
  },
  run: runSendOpen,
})
