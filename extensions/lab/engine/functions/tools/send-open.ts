import { z } from 'zod'
import { defineFunction, type FunctionContext, type FunctionResult } from '#packages/contracts'
import { grant } from '../../asks/grant.ts'
import { playName } from '../../play/play-tools.ts'
import { startTool, windowedTool } from '../../tools/windowed-tool.ts'

export const sendOpen = defineFunction({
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

/** Opens a tool that runs in its own window, on its place in Documents. */
async function runSendOpen(
  { tool }: { tool: string },
  ctx: FunctionContext,
): Promise<FunctionResult> {
  const { name } = windowedTool(tool)
  const refusal = await grant(ctx, { tool }, `Open ${name}`)
  if (refusal) return refusal
  const { file: program, args, place, made: isNew } = await startTool(tool)
  const where = place === null ? '' : ` on ${place} in Documents`
  return {
    summary: `Opened ${name}${where}${isNew ? ', made just now' : ''}`,
    data: {
      tool,
      program,
      args,
      place: place === null ? null : `documents/${place}`,
      made: isNew,
    },
  }
}
