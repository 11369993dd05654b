import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { InstalledExtensions, InstalledView } from '../types/extensions.ts'
import { echo, testDoor } from './test-door.ts'

test('a record that isn’t there is null', async (t) => {
  const { ask } = testDoor(t)
  for (const [method, path] of [
    ['GET', '/asks/x'],
    ['POST', '/asks/x'],
    ['GET', '/things/x'],
    ['POST', '/things/x/use'],
    ['GET', '/tasks/x'],
    ['POST', '/tasks/x/stop'],
    ['POST', '/tasks/x/say'],
    ['GET', '/runs/x'],
    ['POST', '/runs/x/stop'],
    ['POST', '/runs/x/seen'],
  ] as const) {
    const body = method === 'POST' ? { text: 'hello', to: 'lab' } : undefined
    assert.deepEqual(await ask(method, path, body), { status: 200, body: null }, path)
  }
})

test('functions are listed for people, and called as the person’s press', async (t) => {
  const { e, ask } = testDoor(t)
  e.add(echo('lab.make_one'), echo('lab.inner', { tier: 'tool' }))
  const { body: functions } = await ask('GET', '/functions')
  const [made] = functions.filter((fn: { app: string }) => fn.app === 'lab')
  assert.deepEqual(made, {
    name: 'lab.make_one',
    app: 'lab',
    tier: 'action',
    says: 'Echo as lab.make_one',
    effect: ['makes'],
  })
  assert.equal(functions.filter((fn: { app: string }) => fn.app === 'lab').length, 1)

  const press = { input: { n: 1 }, chat: 'chat-1', reason: 'It was asked for.', refs: 'none' }
  const phone = { origin: 'device', device: { id: 'd1', name: 'Phone' } } as const
  for (const caller of [undefined, phone]) {
    const { body: card } = await ask('POST', '/functions/lab.make_one', press, caller)
    assert.deepEqual(card.data, {
      input: { n: 1 },
      caller: { origin: 'button', user: true, chat: 'chat-1' },
    })
    assert.equal(e.runs.get(card.run)?.reason, 'It was asked for.')
  }
  assert.deepEqual((await ask('POST', '/functions/lab.make_one')).body.data.input, {})

  const app = { origin: 'button', app: 'notes' } as const
  const { body: card } = await ask('POST', '/functions/lab.make_one', press, app)
  assert.deepEqual(card.data.caller, app, 'what the engine asks for an app is no press')

  const missing = await ask('POST', '/functions/lab.make_oen')
  assert.equal(missing.status, 404)
  assert.match(missing.body.error, /^No such function: lab\.make_oen\./)
})

test('an extension’s screen calls as the extension, never as the person', async (t) => {
  const { e, ask } = testDoor(t)
  e.add(echo('mail.send', { effect: ['sends'] }), echo('mail.find', { tier: 'tool' }))
  const views = [
    { id: 'notes', name: 'Notes', state: 'on', declares: { network: true } },
    { id: 'lists', state: 'off' },
  ]
  e.hooks.installed = { list: () => views as InstalledView[] } as InstalledExtensions
  e.hooks.mine = { runs: (id) => id === 'mine', places: () => [] }

  const sent = ask('POST', '/functions/mail.send', { app: 'notes', input: { to: 'Bo' } })
  const raised = new Promise<void>((next) => e.events.subscribe(() => next()))
  await raised
  const [waiting] = e.asks.waiting()
  assert.equal(waiting?.for, 'Notes')
  e.asks.answer(waiting?.id ?? '', 'send')
  assert.deepEqual((await sent).body.data, {
    input: { to: 'Bo' },
    caller: { origin: 'app', app: 'notes' },
  })

  const tool = await ask('POST', '/functions/mail.find', { app: 'mine' })
  assert.match(tool.body.error, /^mail.find is an agent’s tool/)
  for (const app of ['lists', 'chat', '', null, 5, ['notes']]) {
    const { status } = await ask('POST', '/functions/mail.send', { app })
    assert.equal(status, 400, `as ${JSON.stringify(app)}`)
  }
})

test('a phone can only say no to work that begins with a press of Start', async (t) => {
  const { e, ask } = testDoor(t)
  const answers = [{ value: 'no', label: 'Not now', kind: 'quiet' } as const]
  const start = e.asks.add({ app: 'studio', title: 'Make it?', start: true, answers })
  const device = { id: 'd1', name: 'Phone' }
  const answer = (body: unknown) =>
    ask('POST', `/asks/${start.id}`, body, { origin: 'device', device })

  for (const body of [{ value: 'go' }, { value: 'no', edited: 'do it' }]) {
    assert.deepEqual(await answer(body), {
      status: 403,
      body: {
        error: 'Press Start on it to start it: this answer can only say Not now.',
        line: 'Press Start on it to start it: this answer can only say Not now.',
        fix: 'Press Start on it.',
      },
    })
  }
  assert.equal((await ask('GET', '/asks')).body.length, 1)
  const { body } = await answer({})
  assert.deepEqual(body.answer, { value: 'no', label: 'Not now', device })
  assert.deepEqual((await answer({ value: 'go' })).body, body, 'an answered ask stays as it is')

  const again = e.asks.add({ app: 'studio', title: 'And now?', start: true, answers })
  const pressed = await ask('POST', `/asks/${again.id}`, { value: 'go' })
  assert.deepEqual(pressed.body.answer, { value: 'go', label: 'go' })
})

test('a thing tells its uses and is handed over with the whole body', async (t) => {
  const { e, ask } = testDoor(t)
  const thing = { id: 'pic', app: 'studio', kind: 'image', title: 'Boat', open: '#/studio/pic' }
  e.things.add(thing)
  e.things.onUse('design', (used, body) => ({ said: `${used.title} ${JSON.stringify(body)}` }))
  const { body } = await ask('GET', '/things/pic')
  assert.equal(body.title, 'Boat')
  assert.ok(body.uses.some((use: { to: string }) => use.to === 'design'))
  assert.deepEqual((await ask('POST', '/things/pic/use', { to: 'design', page: 2 })).body, {
    said: 'Boat {"to":"design","page":2}',
  })
  assert.deepEqual((await ask('POST', '/things/pic/use', { to: 'lab' })).body, {
    said: 'lab can’t take this yet.',
  })
})

test('a task hears what the person says, and stops', async (t) => {
  const { e, ask } = testDoor(t)
  e.tasks.add({ id: 't1', app: 'lab', title: 'Long work' })
  const { body: note } = await ask('POST', '/tasks/t1/say', { text: 'Faster' })
  assert.deepEqual(
    { task: note.task, text: note.text, read: note.read },
    { task: 't1', text: 'Faster', read: false },
  )
  assert.deepEqual(e.tasks.unread('t1'), ['Faster'])
  assert.equal((await ask('POST', '/tasks/t1/stop')).body.state, 'stopped')
})

test('runs are found by time, app and depth, and one is read with all under it', async (t) => {
  const { e, ask } = testDoor(t)
  const start = (app: string, started: number, parent?: string) =>
    e.runs.start({ app, function: `${app}.run`, origin: 'button', what: 'Work', started, parent })
  const old = start('lab', 1_600_000_000_000)
  const first = start('lab', 1_700_000_000_000)
  const child = start('studio', 1_700_000_000_001, first.id)
  const below = start('lab', 1_700_000_000_002, child.id)
  const ids = async (query: string) =>
    (await ask('GET', `/runs${query}`)).body.map((run: { id: string }) => run.id)

  assert.deepEqual(await ids('?since=1700000000000'), [below.id, child.id, first.id])
  assert.deepEqual(await ids('?app=studio'), [child.id])
  assert.deepEqual(await ids('?since=1700000000000&top=1&app='), [first.id])
  assert.equal((await ids('')).includes(old.id), true)

  e.runs.step(first.id, 'Looking')
  assert.equal((await ask('GET', `/runs/${first.id}`)).body.total, null)
  e.runs.update(below.id, { cost: 0.25 })
  const { body } = await ask('GET', `/runs/${first.id}`)
  assert.deepEqual(
    { text: body.steps[0].text, under: body.under, total: body.total },
    { text: 'Looking', under: 2, total: 0.25 },
  )
  assert.equal((await ask('POST', `/runs/${first.id}/stop`)).body.state, 'stopped')
  assert.equal(e.runs.get(below.id)?.state, 'stopped')
})
