import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { objectWords } from '../engine/files/file-tools.ts'
import { runSendKeys } from '../engine/functions/lines/press-keys.ts'
import { asksPassword } from '../engine/play/session/lines.ts'
import { SESSION_TOOL } from '../engine/play/session/session-tool.ts'

export const fn = defineFunction({
  name: 'lab.send_keys',
  tier: 'action',
  says: 'Send keys straight to a Lab tool’s program (terminal, python, node, duckdb, sqlite or postgresql, an install going: install:<tool>, or a package’s change: env:<tool>), as typed on its screen: an answer to a question it asks, a key a program that has the screen reads ("\\r" is Enter, "\\u0004" ⌃D)',
  input: z.object({
    tool: SESSION_TOOL,
    keys: z.string().min(1),
    experiment: z.string().min(1).optional(),
  }),
  effect: ['runs', 'changes'],
  asks: true,
  story: {
    doing: ({ tool }) => `Keys to ${objectWords(tool)}`,
    done: (_, { summary }) => summary || 'Sent',
  },
  secret: ({ tool, experiment }) =>
    asksPassword(tool, { experiment }) ? `Keys to ${objectWords(tool)} · a password typed` : null,
  run: runSendKeys,
})
