import assert from 'node:assert/strict'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { apiServer } from './fakes/api-server.ts'
import { mcpLink } from './fakes/mcp/link.ts'
import { openaiServer } from './fakes/openai-server.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

const ECHO = join(import.meta.dirname, 'fakes/mcp/echo.ts')

test('a chat calls the tools of a person’s own MCP server and API, and no key lies open', async (t) => {
  const model = await openaiServer()
  t.after(model.close)
  const api = await apiServer(t)
  const home = scratchHome()
  await settle(home, (e) =>
    e.models.providers.connect('address', { address: model.address, name: 'My Box' }),
  )
  const environment = { TESSARY_SECRETS_KEY: 'a key of 32 characters, or of more' }
  let { ask, stop } = await startEngine(t, home, environment)

  const saved = await ask('POST', '/connectors/mcp', {
    name: 'Echo',
    command: process.execPath,
    args: [ECHO],
  })
  const far = await mcpLink(t)
  const keyed = { kind: 'mcp', name: 'far', address: `${far.link}?key=secret-123` }
  await ask('POST', '/functions/connectors.add', { input: keyed })
  assert.equal(saved.body.line, 'Echo server is connected: 2 tools the agent can call.')
  const acme = { kind: 'api', name: 'acme', address: api.address, key: 'secret-123' }
  await ask('POST', '/functions/connectors.add', { input: acme })

  const calls = [
    { name: 'call', arguments: { name: 'mcp.echo.say_it', args: { text: 'Good morning' } } },
    { name: 'call', arguments: { name: 'acme.list_items', args: { limit: 2 } } },
  ]
  model.script({ calls }, { text: 'It says good morning.' })
  await ask('POST', '/requests', { text: 'what does Echo say?', model: '@my-box/org/tiny' })
  const results = (await model.asked(2)).messages.filter(({ role }) => role === 'tool')
  assert.match(String(results[0]?.content), /Good morning/)
  assert.match(String(results[1]?.content), /Acme answered/)
  const { path, headers } = api.requests.at(-1) ?? {}
  assert.deepEqual(
    { path, authorization: headers?.authorization },
    { path: '/items?limit=2', authorization: 'Bearer secret-123' },
  )

  await ask('POST', '/functions/connectors.add', { input: { kind: 'nobody', key: 'secret-123' } })
  await stop()
  const holding = readdirSync(home, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter((file) => readFileSync(file).includes('secret-123'))
  assert.deepEqual(holding, [])

  ;({ ask, stop } = await startEngine(t, home, environment))
  const say = () => ask('POST', '/functions/mcp.echo.say_it', { input: { text: 'Still here' } })
  assert.equal((await say()).body.summary, 'Still here')
  await ask('POST', '/functions/acme.list_items', { input: {} })
  assert.equal(api.requests.at(-1)?.headers.authorization, 'Bearer secret-123')
  await ask('POST', '/connectors/mcp/echo/remove')
  assert.equal((await say()).status, 404)
})
