import assert from 'node:assert/strict'
import { test } from 'node:test'
import { playedSlack, tsOf } from '../../tests/fakes/slack.ts'
import { testConnector } from '../src/test-connector.ts'
import { connectorSuite } from '../src/test-suite.ts'

const FOLDER = import.meta.dirname

connectorSuite(FOLDER, {
  read: {
    fn: 'slack.read',
    input: { channel: 'C0123ABCD' },
    what: 'That conversation',
    refuses(status) {
      if (status === 429) return new Response('', { status, headers: { 'retry-after': '7' } })
      const error = status === 401 ? 'token_revoked' : 'channel_not_found'
      return Response.json({ ok: false, error })
    },
  },
  look: {
    service: 'slack',
    page: 100,
    lag: 2 * 60_000,
    holds: (all) =>
      playedSlack({
        messages: all.map(({ id, at }) => ({ channel: 'C1', ts: tsOf(at), user: 'U1', text: id })),
      }).fetch,
  },
})

test('a token is checked by whose it is; the channels it sees may fail', async (t) => {
  const { services } = await testConnector(t, FOLDER)
  const check = (played: Parameters<typeof playedSlack>[0]) => {
    const slack = playedSlack(played)
    return services.catalogue.check('slack', 'xoxp-1', {
      f: async (url, init) => slack.fetch(new Request(url, init)),
    })
  }
  const account = { ok: true, who: '@ada in Acme', account: 'acme.slack.com' }
  assert.deepEqual(await check({}), { ...account, seen: 'We can see 1 channel.' })
  const conversations = Array.from({ length: 250 }, (_, n) => ({ id: `C${n}` }))
  assert.deepEqual(await check({ conversations }), {
    ...account,
    seen: 'We can see 200+ channels.',
  })
  assert.deepEqual(await check({ refuses: { 'users.conversations': 'missing_scope' } }), account)
  const wrong = await check({ refuses: { 'auth.test': 'invalid_auth' } })
  assert.equal(wrong.error, 'wrong_key')
})
