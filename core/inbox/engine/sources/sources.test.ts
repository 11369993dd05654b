import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { fixturesIn, fixturesSource } from './fixtures.ts'
import { readable } from './services.ts'

test('Google is read as mail and as calendar, and only what can be read is left', () => {
  assert.deepEqual(readable(['google', 'slack', 'figma']), ['gmail', 'calendar', 'slack'])
})

test('a fixtures file plays the services', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'inbox-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const path = join(folder, 'fixtures.json')
  const logged: string[] = []
  const source = fixturesSource(path, (line) => logged.push(line))
  const lists = { connected: [], items: [], raised: [], asks: [], sent: [] }
  const nothing = { ...lists, accounts: {}, details: {} }
  assert.deepEqual(fixturesIn(path), nothing)
  writeFileSync(path, '{"connected": ["slack"]')
  assert.deepEqual(fixturesIn(path), nothing)

  const item = (id: string, more: object) => ({ id, service: 'slack', at: 2, ...more })
  const file = {
    note: 'kept',
    connected: ['slack', 'github'],
    accounts: {
      slack: [
        { id: 'acme', who: 'Acme' },
        { id: 'beta', who: 'Beta' },
      ],
    },
    items: [
      item('of the first', {}),
      item('of beta', { account: 'beta' }),
      item('older', { at: 1 }),
      item('other', { service: 'github' }),
    ],
  }
  writeFileSync(path, JSON.stringify(file))
  const ids = async (service: string, account?: string) =>
    (await source.items(service, account, 1)).map(({ id }) => id)
  assert.deepEqual(
    [await ids('slack', 'acme'), await ids('slack', 'beta'), await ids('github')],
    [['of the first'], ['of beta'], ['other']],
  )

  await source.send('slack', 'acme', { thread: 't', text: 'On it' })
  const sent = [{ service: 'slack', account: 'acme', thread: 't', text: 'On it' }]
  assert.deepEqual(JSON.parse(readFileSync(path, 'utf8')), { ...file, sent })
  assert.deepEqual(logged, ['inbox fixtures: a reply to slack (acme) t'])
})
