import type { FunctionContext, FunctionDef, FunctionResult } from '#packages/contracts'
import type { OwnConnector, OwnTool } from '../types.ts'
import { inputOf } from './input-of.ts'
import { functionOf, wordsOf } from './views.ts'

export type CallOwnTool = (
  row: OwnConnector,
  tool: OwnTool,
  args: Record<string, unknown>,
  ctx: FunctionContext,
) => Promise<FunctionResult>

/** A tool as a function. Its input’s schema is built when somebody first looks at it. */
export function toolFunction(row: OwnConnector, tool: OwnTool, call: CallOwnTool): FunctionDef {
  const who = wordsOf(row)
  let input: FunctionDef['input'] | undefined
  return {
    name: functionOf(row, tool),
    app: row.kind === 'mcp' ? 'mcp' : row.id,
    tier: tool.readOnly ? 'read' : 'action',
    says: tool.says || `${tool.name}, from ${who}`,
    get input() {
      input ??= inputOf(tool.schema)
      return input
    },
    effect: [tool.readOnly ? 'reads' : tool.destructive ? 'deletes' : 'changes'],
    story: {
      doing: () => `Asking ${who}: ${tool.name}`,
      done: (_, { summary }) => summary || `${who} answered`,
    },
    run: (args, ctx) => call(row, tool, (args ?? {}) as Record<string, unknown>, ctx),
  }
}
