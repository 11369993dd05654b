import assert from 'node:assert/strict'
import { test } from 'node:test'
import { playedGoogle } from '../../tests/fakes/google.ts'
import { testConnector } from '../src/test-connector.ts'
import { connectorSuite } from '../src/test-suite.ts'

connectorSuite(import.meta.dirname, {
  read: { fn: 'gmail.read', input: { thread: 't1' }, what: 'That thread' },
  look: {
    service: 'gmail',
    page: 25,
    holds: (mails) => playedGoogle({ mails }).fetch,
  },
})

test('a key is checked by whose it is; the calendars it sees may fail', async (t) => {
  const google = playedGoogle()
  const { services } = await testConnector(t, import.meta.dirname)
  const check = (f: (request: Request) => Response | Promise<Response>) =>
    services.catalogue.check('google', 'a-key', {
      f: async (url, init) => f(new Request(url, init)),
    })

  const account = { ok: true, who: 'ada@example.com', account: 'ada@example.com' }
  const line = 'We can see your mail and 1 calendar.'
  assert.deepEqual(await check(google.fetch), { ...account, seen: line })
  const status = (code: number) => new Response('{}', { status: code })
  const withoutCalendars = (request: Request) =>
    request.url.includes('/calendar/') ? status(403) : google.fetch(request)
  assert.deepEqual(await check(withoutCalendars), account)
  assert.equal((await check(() => status(401))).error, 'wrong_key')
})

test('a sheet is read by its link, from the beginning of its first tab', async (t) => {
  const tabs = { "Ann’s & Bo's": [['Name'], ['Ann']], Other: [['no']] }
  const { call } = await testConnector(t, import.meta.dirname, {
    service: playedGoogle({ tabs }).fetch,
  })
  const link = 'https://docs.google.com/spreadsheets/d/1aB-_c/edit#gid=0'
  const { summary, data } = await call('sheets.read', { sheet: link })
  const range = "'Ann’s & Bo''s'!A1:Z500"
  assert.equal(summary, `2 rows from ${range}`)
  assert.deepEqual(data, { range, rows: [['Name'], ['Ann']] })
  for (const sheet of ['x'.repeat(19), 'https://example.com/sheet']) {
    await assert.rejects(call('sheets.read', { sheet }), {
      line: 'That isn’t a Google Sheets link.',
    })
  }
})
