import assert from 'node:assert/strict'
import { AsyncLocalStorage } from 'node:async_hooks'
import { type TestContext, test } from 'node:test'
import { Client } from '@modelcontextprotocol/sdk/client/index.js'
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js'
import type { ServedTool } from '../types.ts'
import { serve } from './serve.ts'

const caller = new AsyncLocalStorage<string>()

const TOOLS: ServedTool[] = [
  {
    name: 'look',
    description: 'Looks at a file',
    inputSchema: { properties: { path: { type: 'string' } } },
    async call({ path = 'nothing' }) {
      if (path === 'gone') return 'error: it is gone'
      if (path === 'locked') throw new Error('it is locked')
      return `${path}, for ${caller.getStore()}`
    },
  },
]

async function served(t: TestContext) {
  const server = await caller.run('the turn', () => serve('tessary', TOOLS))
  t.after(() => server.close().catch(() => {}))
  return server
}

test('a helper lists the tools and calls them', async (t) => {
  const { url } = await served(t)
  const client = new Client({ name: 'a helper', version: '1' })
  t.after(() => client.close())
  await client.connect(new StreamableHTTPClientTransport(new URL(url)))
  assert.deepEqual(client.getServerVersion(), { name: 'tessary', version: '1.0.0' })
  assert.deepEqual((await client.listTools()).tools, [
    {
      name: 'look',
      description: 'Looks at a file',
      inputSchema: { type: 'object', properties: { path: { type: 'string' } } },
    },
  ])

  const callTool = async (name: string, args?: Record<string, unknown>) => {
    const { content, isError } = await client.callTool({ name, arguments: args })
    return { content, isError }
  }
  const result = (text: string, isError?: true) => ({ content: [{ type: 'text', text }], isError })
  assert.deepEqual(
    await Promise.all([
      callTool('look', { path: 'a.ts' }),
      callTool('look'),
      callTool('look', { path: 'gone' }),
      callTool('look', { path: 'locked' }),
      callTool('x'),
    ]),
    [
      result('a.ts, for the turn'),
      result('nothing, for the turn'),
      result('error: it is gone', true),
      result('error: it is locked', true),
      result('error: no tool named x.', true),
    ],
  )
})

test('only who knows the key reaches the tools, until the turn ends', async (t) => {
  const [one, other] = await Promise.all([served(t), served(t)])
  const key = new URL(other.url).pathname
  const post = (url: string) => fetch(url, { method: 'POST', body: 'no JSON' })
  const get = await fetch(`${one.url}?more=1`)
  assert.deepEqual(
    {
      get: [get.status, get.headers.get('allow')],
      stranger: (await post(new URL(key, one.url).href)).status,
    },
    { get: [405, 'POST'], stranger: 404 },
  )
  assert.equal((await post(`${one.url}?more=1`)).status, 406)

  await one.close()
  await assert.rejects(post(one.url))
  assert.equal((await post(other.url)).status, 406)
})
