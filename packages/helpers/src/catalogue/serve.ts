import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { CallToolResult, Tool } from '@modelcontextprotocol/sdk/types.js'
import { messageOf } from '#packages/contracts'
import type { Serve, ServedTool } from '../types.ts'

/**
 * Offers tools to a coding helper over the Model Context Protocol, for the length of a turn. Whoever
 * knows the address may call them: it has a key in it, and only this computer reaches it.
 */
export const serve: Serve = async (name, tools) => {
  const answer = await protocol(name, tools)
  const path = `/mcp/${randomBytes(16).toString('hex')}`

  const server = createServer((request, response) => {
    if (request.url?.split('?')[0] !== path) return response.writeHead(404).end()
    if (request.method !== 'POST') return response.writeHead(405, { allow: 'POST' }).end()
    answer(request, response).catch(() => {
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  // A connection that can’t be taken is the helper’s to try again; unheard it would end the engine.
  server.on('error', () => {})

  const { port } = server.address() as AddressInfo
  return {
    url: `http://127.0.0.1:${port}${path}`,
    async close() {
      const closed = once(server, 'close')
      server.close()
      server.closeAllConnections()
      await closed
    },
  }
}

/**
 * Answers one request of the protocol, with a server of its own: nothing is kept between them. The
 * protocol’s package takes a third of a second to load, which only a turn with tools waits for.
 */
async function protocol(name: string, tools: ServedTool[]) {
  const [{ Server }, { StreamableHTTPServerTransport }, schemas] = await Promise.all([
    import('@modelcontextprotocol/sdk/server/index.js'),
    import('@modelcontextprotocol/sdk/server/streamableHttp.js'),
    import('@modelcontextprotocol/sdk/types.js'),
  ])

  return async (request: IncomingMessage, response: ServerResponse) => {
    const server = new Server({ name, version: '1.0.0' }, { capabilities: { tools: {} } })
    server.setRequestHandler(schemas.ListToolsRequestSchema, () => ({ tools: tools.map(mcpTool) }))
    server.setRequestHandler(schemas.CallToolRequestSchema, ({ params }) =>
      call(tools, params.name, params.arguments),
    )
    const transport = new StreamableHTTPServerTransport({
      sessionIdGenerator: undefined,
      enableJsonResponse: true,
    })
    response.on('close', () => void server.close().catch(() => {}))
    await server.connect(transport)
    await transport.handleRequest(request, response)
  }
}

function mcpTool({ name, description, inputSchema }: ServedTool): Tool {
  return { name, description, inputSchema: { type: 'object', ...inputSchema } }
}

/** A tool that fails answers too, so that the helper can read why. */
async function call(
  tools: ServedTool[],
  name: string,
  args: Record<string, unknown> = {},
): Promise<CallToolResult> {
  const tool = tools.find((tool) => tool.name === name)
  if (!tool) return callResult(`error: no tool named ${name}.`)
  try {
    return callResult(await tool.call(args))
  } catch (error) {
    return callResult(`error: ${messageOf(error)}`)
  }
}

function callResult(text: string): CallToolResult {
  const result: CallToolResult = { content: [{ type: 'text', text }] }
  return text.startsWith('error:') ? { ...result, isError: true } : result
}
