import type { FunctionContext, FunctionDef, FunctionResult } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { OwnConnector, OwnTool } from '../types.ts'
import { inputOf } from './input-of.ts'
import { connectorWords, functionOf } from './views.ts'

export type CallOwnTool = (
  row: OwnConnector,
  tool: OwnTool,
  args: Record<string, unknown>,
  ctx: FunctionContext,
) => Promise<FunctionResult>

/** The functions that stand for own connectors’ tools. */
export function toolFunctions(registry: Engine['registry'], call: CallOwnTool) {
  /** By connector. */
  const names = new Map<string, string[]>()

  function unregister(id: string) {
    registry.remove(...(names.get(id) ?? []))
    names.delete(id)
  }

  return {
    /** All of its kept tools or, when another owner has one of the names, none: then it throws. */
    register(row: OwnConnector) {
      unregister(row.id)
      const functions = row.tools
        .filter(({ name }) => row.keep.includes(name))
        .map((tool) => toolFunction(row, tool, call))
      try {
        registry.add(...functions)
      } catch (error) {
        const added = functions.filter((fn) => registry.get(fn.name) === fn)
        registry.remove(...added.map(({ name }) => name))
        throw error
      }
      const added = functions.map(({ name }) => name)
      names.set(row.id, added)
    },
    unregister,
    clear() {
      for (const id of [...names.keys()]) unregister(id)
    },
  }
}

/** Its input’s schema is built when somebody first looks at it: an API may have 150 large ones. */
function toolFunction(row: OwnConnector, tool: OwnTool, call: CallOwnTool): FunctionDef {
  const who = connectorWords(row)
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
    effect: [tool.readOnly ? 'reads' : isFinal(tool) ? 'deletes' : 'changes'],
    story: {
      doing: () => `Asking ${who}: ${tool.name}`,
      done: (_, { summary }) => summary || `${who} answered`,
    },
    run: (args, ctx) => call(row, tool, (args ?? {}) as Record<string, unknown>, ctx),
  }
}

function isFinal({ destructive, op }: OwnTool) {
  return destructive || op?.method === 'DELETE'
}
