import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { grant } from '../../asks/grant.ts'
import { startTool, windowedTool } from '../../tools/windowed-tool.ts'

/** Opens a tool that runs in its own window, on its place in Documents. */
export async function runSendOpen(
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
