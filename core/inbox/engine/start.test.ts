import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { inbox } from './bound.ts'
import { messageOf } from './test-inbox.ts'

const INBOX = join(import.meta.dirname, '..')

test('what a former organizer left is cleared up once', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'inbox-'))
  t.after(() => rmSync(home, { recursive: true }))
  const first = await testApp(t, INBOX, { home })
  const folder = inEngine(first.e, () => {
    const { e, files, items, reads, state } = inbox()
    const put = (id: string, more: object) =>
      items.put({ ...messageOf({ id, kept: true }), ...more })
    put('m-old', { why: 'Old', reasons: ['Old'], shaped: 1, about: 'x' })
    put('m-read', { about: 'x' })
    reads.put({ id: 'm-read' })
    put('app-1', { raised: { app: 'spaces', key: 'a', open: '#/a' } })
    e.store.db.data.exec('create table inbox_rules (id text)')
    state.set('groups', [1])
    state.set('caps:slack', 1)
    state.set('places', {})
    return files.own().root
  })
  first.e.close()
  mkdirSync(join(folder, 'rules'))
  writeFileSync(join(folder, 'examples.json'), '[]')

  const { e } = await testApp(t, INBOX, { home })
  inEngine(e, () => {
    const { items, state } = inbox()
    assert.deepEqual(
      items
        .all()
        .map((item) => [item.id, item.kept, item.why, 'about' in item || 'shaped' in item]),
      [
        ['m-old', false, '', false],
        ['m-read', true, '', false],
        ['app-1', true, '', false],
      ],
    )
    assert.deepEqual(Object.keys(state.all()), ['places'])
  })
  assert.deepEqual(
    readdirSync(folder).filter((name) => /rules|examples/.test(name)),
    [],
  )
  assert.deepEqual(e.store.dropStray(['inbox_rules']), [])
})

test('an item that was edited by hand is shown among the others', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'inbox-'))
  t.after(() => rmSync(home, { recursive: true }))
  const first = await testApp(t, INBOX, { home })
  inEngine(first.e, () => {
    inbox().items.put(messageOf({ id: 'm-1' }))
    inbox().items.run(`update @t set json = '{"from":"Ann","state":"new"}'`)
    inbox().items.put(messageOf({ id: 'm-2' }))
    inbox().items.put(messageOf({ id: 'm-3', attachments: 'a.png' as never }))
    inbox().items.put(messageOf({ id: 'm-4', attachments: undefined }))
  })
  first.e.close()

  const { ask, e } = await testApp(t, INBOX, { home })
  const { body } = await ask<{ rows: { id: string; who: string }[] }>('GET /inbox/organize/new')
  assert.deepEqual(
    body.rows.map(({ id, who }) => [id, who]),
    [
      ['m-4', 'Ann'],
      ['m-3', 'Ann'],
      ['m-2', 'Ann'],
      ['m-1', 'Ann'],
    ],
  )
  const carried = inEngine(e, () => ['m-3', 'm-4'].map((id) => inbox().items.get(id)?.attachments))
  assert.deepEqual(carried, [[], undefined], 'one from before that was kept is asked about')
})

test('messages that looks of before listed nowhere are things after a start', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'inbox-'))
  t.after(() => rmSync(home, { recursive: true }))
  const first = await testApp(t, INBOX, { home })
  first.e.things.get('')
  inEngine(first.e, () => {
    for (const at of [1, 2, 3]) inbox().items.put(messageOf({ id: `m-${at}`, at }))
  })
  first.e.close()
  const { e } = await testApp(t, INBOX, { home })
  while (!e.things.get('inbox:m-1')) await new Promise((goOn) => setTimeout(goOn, 5))
  assert.equal(e.things.byApp('inbox').length, 3)
})

test('the fixtures file raises its items at each start, however odd one is', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'inbox-'))
  t.after(() => rmSync(folder, { recursive: true }))
  process.env.INBOX_FIXTURES = join(folder, 'fixtures.json')
  t.after(() => delete process.env.INBOX_FIXTURES)
  const raised = [
    { app: 'spaces' },
    { app: 'spaces', key: 'rent', title: 'Pay the rent', open: '#/spaces/home' },
  ]
  const asks = [{ id: 'ask-1', app: 'lab', title: 'Go on?', answers: [] }]
  writeFileSync(process.env.INBOX_FIXTURES, JSON.stringify({ raised, asks }))

  const { e } = await testApp(t, INBOX)
  assert.deepEqual(
    inEngine(e, () => inbox().items.all()).map(({ subject }) => subject),
    ['Pay the rent'],
  )
  assert.deepEqual(
    e.asks.waiting().map(({ id }) => id),
    ['ask-1'],
  )
  e.asks.answer('ask-1', 'yes')
  assert.deepEqual(Object.keys(inEngine(e, () => inbox().state.get('answered', {}))), ['ask-1'])
})
