import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { LINE_JOB, shortLine } from '../engine/functions/lines/line-hooks.ts'
import { runSendLine, SENT_LINE } from '../engine/functions/lines/send-line.ts'
import { asksPassword } from '../engine/play/session/lines.ts'
import { SESSION_TOOL } from '../engine/play/session/session-tool.ts'

export const fn = defineFunction({
  name: 'lab.send_line',
  tier: 'action',
  says: 'Send a line to a Lab tool’s playground (terminal, python, node, a language’s REPL, duckdb, sqlite, postgresql, clickhouse or redis, an install going: install:<tool>, or a package’s change: env:<tool>), as typed at its prompt and Enter: answers what came back, its time and whether it failed; waits up to `wait` seconds (60 by default) for the line to end. With `experiment`: that experiment’s own card, started in its place',
  input: z.object({
    tool: SESSION_TOOL,
    line: z.string(),
    experiment: z.string().min(1).optional(),
    wait: z.number().min(0).optional(),
  }),
  output: SENT_LINE,
  effect: ['runs', 'changes'],
  asks: true,
  undo: 'What the line did is done; ⌃C (lab.send_stop) stops one still going.',
  story: {
    doing: ({ line }) => `Running ${shortLine(line)}`,
    done: (_, { summary }) => summary || 'Sent',
  },
  secret: ({ tool, experiment }) =>
    asksPassword(tool, { experiment }) ? 'Running · a password typed' : null,
  background: LINE_JOB,
  run: runSendLine,
})
