import type { Context } from 'hono'
import { cardOrThrow, count, present, TessaryError } from '#packages/contracts'
import { bodyOf, type Door, PRESS } from '#packages/engine'
import { bound } from '../bound.ts'
import { sheetIn } from './mcp-sheet.ts'

/** The MCP servers in Settings. What the person typed wrong is an answer, not a failed request. */
export function mcpRoutes(door: Door) {
  door.get('/connectors/mcp', (c) => c.json(bound().own.mcp()))
  door.post('/connectors/mcp', async (c) => save(c))
  door.put('/connectors/mcp/:name', async (c) => save(c, c.req.param('name')))
  door.post('/connectors/mcp/:name/remove', async (c) => {
    const { e, own } = bound()
    const name = c.req.param('name')
    if (own.get(name)?.kind !== 'mcp') {
      const line = `There is no MCP server called ${name}.`
      return c.json({ ok: false, line, servers: own.mcp() })
    }
    const card = await e
      .dispatch('connectors.remove', { connector: name }, PRESS)
      .catch(cardOrThrow)
    const ok = card.state !== 'failed'
    const line = ok
      ? `${name} is removed, and its tools left the agent.`
      : card.error?.line || 'That didn’t work.'
    return c.json({ ok, line, servers: own.mcp() })
  })
}

async function save(c: Context, was?: string) {
  const { own } = bound()
  const sheet = sheetIn(await bodyOf(c))
  try {
    const server = await own.saveMcp(sheet, was)
    const { title, name, tools } = server
    const line = `${title || name} is connected: ${count(tools.length, 'tool')} the agent can call.`
    return c.json({ ok: true, line, server, servers: own.mcp() })
  } catch (error) {
    if (!(error instanceof TessaryError)) throw error
    const { line, fix } = error
    return c.json({ ok: false, line, ...present({ fix }), servers: own.mcp() })
  }
}
