import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { objectWords } from '../engine/files/file-tools.ts'
import { runSendStop } from '../engine/functions/lines/press-keys.ts'
import { SESSION_TOOL } from '../engine/play/session/session-tool.ts'

export const fn = defineFunction({
  name: 'lab.send_stop',
  tier: 'action',
  says: 'Stop the line going in a Lab tool’s playground (terminal, python, node, duckdb, sqlite or postgresql, an install going: install:<tool>, or a package’s change: env:<tool>) with ⌃C, as in a terminal',
  input: z.object({ tool: SESSION_TOOL, experiment: z.string().min(1).optional() }),
  effect: ['changes'],
  story: {
    doing: ({ tool }) => `⌃C to ${objectWords(tool)}`,
    done: (_, { summary }) => summary || 'Sent ⌃C',
  },
  run: runSendStop,
})
