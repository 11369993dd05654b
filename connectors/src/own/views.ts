import { basename } from 'node:path'
import { present } from '#packages/contracts'
import type { McpView, OwnConnector, OwnConnectorView, OwnTool } from '../types.ts'
import { isLink } from './mcp-client.ts'
import { splitCommand } from './split-command.ts'

/** How the person calls it. */
export function connectorWords({ title, id }: OwnConnector) {
  return title || id
}

/** The name of a tool’s function. */
export function functionOf({ kind, id }: OwnConnector, { fn }: OwnTool) {
  return kind === 'mcp' ? `mcp.${id}.${fn}` : `${id}.${fn}`
}

export function viewOf(row: OwnConnector): OwnConnectorView {
  const { id, kind, address, title, tools, keep } = row
  return {
    name: id,
    kind,
    address: placeName(address),
    ...present({ title }),
    tools: tools.map((tool) => ({
      name: tool.name,
      says: tool.says,
      kept: keep.includes(tool.name),
      function: functionOf(row, tool),
    })),
  }
}

/** Its host or program alone: models read it, and the rest may hold a key. */
function placeName(address: string): string {
  if (isLink(address)) return URL.parse(address)?.host ?? ''
  return basename(splitCommand(address)[0] ?? '')
}

export function mcpViewOf(row: OwnConnector): McpView {
  const { id, title, key, tools, keep, at } = row
  return {
    name: id,
    ...present({ title }),
    ...placeOf(row),
    token: key,
    tools: tools
      .filter(({ name }) => keep.includes(name))
      .map((tool) => ({ name: tool.name, says: tool.says, function: functionOf(row, tool) })),
    at,
  }
}

/** A server that wasn’t saved from its sheet has only the address it was added with. */
function placeOf({ run, address }: OwnConnector) {
  if (!run) {
    if (isLink(address)) return { how: 'link' as const, link: address }
    const [command = '', ...args] = splitCommand(address)
    return { how: 'command' as const, command, args, env: [] }
  }
  return 'link' in run ? { how: 'link' as const, ...run } : { how: 'command' as const, ...run }
}
