import assert from 'node:assert/strict'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface Row {
  id: string
  title: string
  story?: { earlier: { count: number } }
}

interface List {
  rows: Row[]
  labels: { label: string; count: number }[]
}

const HOUR_MS = 3_600_000

const message = (id: string, thread: string, text: string, hours: number) => ({
  id,
  thread,
  text,
  service: 'slack',
  place: '#web',
  from: { name: 'Ann' },
  at: Date.now() - hours * HOUR_MS,
})

test('messages are looked for, grouped, snoozed, folded, found and answered', async (t) => {
  const home = scratchHome()
  mkdirSync(home, { recursive: true })
  const file = join(home, 'messages.json')
  const items = [
    message('1', 'page', 'Is the new page up?', 5),
    message('2', 'page', 'I see the old one', 4),
    message('3', 'page', 'Still the old one', 3),
    message('4', 'lunch', 'Lunch?', 2),
  ]
  const rent = { app: 'lab', key: 'rent', title: 'Pay the rent', open: '#/lab', why: 'It is due' }
  writeFileSync(file, JSON.stringify({ connected: ['slack'], items, raised: [rent] }))
  const running = await startEngine(t, home, { INBOX_FIXTURES: file })
  const { ask } = running

  await ask('POST', '/inbox/look')
  const { rows } = await running.when<List>('/inbox/organize/new', (list) => list.rows.length === 3)
  assert.deepEqual(
    rows.map(({ title, story }) => [title, story?.earlier.count]),
    [
      ['Pay the rent', undefined],
      ['Lunch?', undefined],
      ['Still the old one', 1],
    ],
  )
  const [pay, lunch, page] = rows.map(({ id }) => id)

  const passed = await ask('POST', `/inbox/items/${pay}/snooze`, { until: '2020-01-01' })
  assert.deepEqual(
    { status: passed.status, fix: passed.body.fix },
    { status: 400, fix: 'Pick a later one.' },
  )
  const snoozed = await ask('POST', `/inbox/organize/stories/${page}/snooze`, { until: 'tomorrow' })
  assert.equal(snoozed.body.said, 'Snoozed: 3 items until tomorrow at 08:00')
  const call = (name: string, input: object) => ask('POST', `/functions/inbox.${name}`, { input })
  await call('make_fold', { item: lunch, label: '50% fun' })
  const list = await running.when<List>('/inbox/organize/new', (view) => view.rows.length === 1)
  assert.deepEqual(
    { id: list.rows[0]?.id, label: list.labels[0]?.label },
    { id: pay, label: '50% fun' },
  )
  const done = await ask(
    'POST',
    `/inbox/organize/stories/${encodeURIComponent('fold:50% fun')}/done`,
  )
  assert.deepEqual(done.body.ids, [lunch])

  const search = await call('search_items', { place: 'web', words: 'OLD' })
  assert.equal(search.body.summary, '2 kept messages in web with “OLD”')

  const sent = () => JSON.parse(readFileSync(file, 'utf8')).sent
  await ask('POST', `/inbox/items/${lunch}/reply`, { text: 'No' })
  const back = await ask('POST', `/inbox/items/${lunch}/undo`)
  assert.deepEqual(
    { state: back.body.state, sent: back.body.sent },
    { state: 'new', sent: undefined },
  )
  await ask('POST', `/inbox/items/${page}/reply`, { text: 'Now it is' })
  while (!sent()) await new Promise((resolve) => setTimeout(resolve, 100))
  assert.deepEqual(sent(), [{ service: 'slack', thread: 'page', text: 'Now it is' }])

  await ask('POST', `/inbox/items/${pay}/done`)
  await running.stop()
  const again = await startEngine(t, home, { INBOX_FIXTURES: file })
  const { body } = await again.ask('GET', `/inbox/items/${pay}`)
  assert.equal(body.state, 'done', 'raised again with the same words, it stays done')
})

test('an answer to a mail that wants it elsewhere waits for a yes', async (t) => {
  const home = scratchHome()
  mkdirSync(home, { recursive: true })
  const file = join(home, 'messages.json')
  const from = { name: 'Your boss', handle: 'boss@work.org', email: 'boss@work.org' }
  const mail = { ...message('1', 'money', 'Send it today', 1), service: 'gmail', from }
  const items = [{ ...mail, answersTo: 'eve@x.org' }]
  writeFileSync(file, JSON.stringify({ connected: ['gmail'], items }))
  const { ask, when } = await startEngine(t, home, { INBOX_FIXTURES: file })
  await ask('POST', '/inbox/look')
  const { rows } = await when<List>('/inbox/organize/new', (list) => list.rows.length === 1)
  const path = `/inbox/items/${rows[0]?.id}/reply`

  const answered = async (value: string) => {
    const sending = ask('POST', path, { text: 'Done' })
    const [waiting] = await when<{ id: string; title: string }[]>(
      '/asks',
      (asks) => asks.length > 0,
    )
    assert.equal(waiting?.title, 'Send this as you, to eve@x.org in Gmail?')
    await ask('POST', `/asks/${waiting?.id}`, { value })
    return sending
  }
  const { status, body } = await answered('no')
  assert.deepEqual([status, body.line], [400, 'You said no. Nothing was sent.'])
  assert.equal((await answered('yes')).status, 200)
  const sent = () => JSON.parse(readFileSync(file, 'utf8')).sent
  while (!sent()) await new Promise((resolve) => setTimeout(resolve, 100))
  assert.deepEqual(sent(), [{ service: 'gmail', thread: 'money', text: 'Done', to: 'eve@x.org' }])
})
