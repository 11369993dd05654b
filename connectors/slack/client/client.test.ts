import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ConnectorKit } from '#packages/engine'
import { client } from './index.ts'

/** The client with an account of its own; `says` plays whatever it reaches. */
function account(says: (request: Request) => Response | object) {
  const account = { key: 'xoxp-1', stopped: 0, asked: [] as Request[] }
  client.bind({
    name: 'Slack',
    key: async () => account.key,
    async fetch(url: string, init?: RequestInit) {
      const request = new Request(url, init)
      account.asked.push(request.clone())
      const answer = says(request)
      return answer instanceof Response ? answer : Response.json(answer)
    },
    stopped: () => void account.stopped++,
  } as unknown as ConnectorKit)
  return account
}

test('a read is asked by its address, a change by a body of texts', async () => {
  const { asked } = account(() => ({ ok: true }))
  const params = { channel: 'C1', limit: 200, inclusive: true, cursor: undefined }
  await client.call('conversations.history', params)
  await client.call('conversations.mark', params, true)
  const [read, change] = asked
  assert.equal(new URL(read?.url ?? '').search, '?channel=C1&limit=200&inclusive=true')
  assert.deepEqual(await change?.json(), { channel: 'C1', limit: '200', inclusive: 'true' })
})

for (const [error, line, more] of [
  ['token_revoked', 'Slack stopped taking the key.', { status: 403 }],
  [
    'not_in_channel',
    'That channel isn’t one you can read on Slack.',
    { status: 404, detail: 'not_in_channel' },
  ],
  [
    'missing_scope',
    'Slack didn’t allow that: your Slack key lacks the im:write scope.',
    { fix: 'Add im:write to your Slack app’s user scopes, reinstall it, then reconnect Slack.' },
  ],
  ['thread_not_found', 'Slack didn’t answer.', { status: 502, detail: 'thread_not_found' }],
] as const) {
  test(`Slack says ${error}`, async () => {
    const played = account(() => ({ ok: false, error, needed: 'im:write' }))
    await assert.rejects(client.call('x'), { line, ...more })
    assert.equal(played.stopped, error === 'token_revoked' ? 1 : 0)
  })
}

test('another key is another person, of whom nothing is remembered', async () => {
  const played = account(({ headers }) => ({ ok: true, user: headers.get('authorization') }))
  const who = async () => [(await client.me()).user, (await client.me()).user]
  assert.deepEqual(await who(), ['Bearer xoxp-1', 'Bearer xoxp-1'])
  assert.equal(played.asked.length, 1)
  played.key = 'xoxp-2'
  assert.deepEqual(await who(), ['Bearer xoxp-2', 'Bearer xoxp-2'])
})

test('only Slack’s own file hosts get the key, and no link leads into this network', async () => {
  const pictures = account(() => new Response('png', { headers: { 'content-type': 'image/PNG' } }))
  const own = 'https://files.slack.com/a.png'
  const other = 'https://192.0.2.1/a.png'
  assert.deepEqual((await client.file(own))?.type, 'image/png')
  assert.deepEqual((await client.file(other))?.bytes, Buffer.from('png'))
  const refused = ['http://files.slack.com/a.png', 'https://127.0.0.1/a.png', 'a.png']
  for (const link of refused) assert.equal(await client.file(link), undefined, link)
  assert.deepEqual(
    pictures.asked.map(({ url, headers }) => [url, headers.get('authorization')]),
    [
      [own, 'Bearer xoxp-1'],
      [other, null],
    ],
  )

  const closed = account(() => new Response('', { status: 401 }))
  assert.equal(await client.file(other), undefined)
  assert.equal(closed.stopped, 0, 'another site can’t stop the account')
  await assert.rejects(client.file(own), { line: 'Slack stopped taking the key.' })
})
