import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Ask } from '#packages/contracts'
import { installed } from '#packages/engine'
import { testWall } from '#packages/sandbox/test-wall.ts'
import { writeNotes } from './fakes/notes.ts'
import { openaiServer } from './fakes/openai-server.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

const noWall = process.platform === 'linux' && testWall()

test('an installed extension answers a press, and sends for an agent only what its person agrees to', {
  skip: noWall,
}, async (t) => {
  const server = await openaiServer()
  t.after(server.close)
  const home = scratchHome()
  await settle(home, async (e) => {
    await e.models.providers.connect('address', { address: server.address, name: 'My Box' })
    writeNotes(e.store.paths.extensions)
    const { look, on } = installed(e)
    const [notes] = await look()
    await on('notes', notes?.read ?? '')
  })
  const running = await startEngine(t, home)
  const { ask } = running
  const events = await running.listen()

  const sent = async ({ ask } = running) => {
    const { body } = await ask('POST', '/functions/notes.list_notes')
    return Object(body.data).notes ?? body
  }
  assert.deepEqual(await sent(), [])

  /** Has an agent send these notes, in a chat of its own. */
  async function wants(...texts: string[]) {
    const calls = texts.map((text) => {
      return { name: 'call', arguments: { name: 'notes.send_note', args: { to: 'Ada', text } } }
    })
    server.script({ calls }, { text: 'As you like.' })
    const request = { text: 'write to Ada', model: '@my-box/org/tiny' }
    return (await ask<{ chat: { id: string } }>('POST', '/requests', request)).body.chat.id
  }
  async function nextAsk() {
    const { id } = await events.next('ask', { app: 'notes' })
    return (await ask<Ask>('GET', `/asks/${id}`)).body
  }
  async function answer({ id, run }: Ask, words: object) {
    await ask('POST', `/asks/${id}`, words)
    await events.next('ask', { id })
    await events.next('run', { id: run, app: 'notes' })
  }
  /** The results that the model has in its chat call of this number. */
  const results = async (count: number) =>
    (await server.asked(count)).messages.flatMap(({ role, content }) =>
      role === 'tool' ? String(content).split('\n').slice(0, 2) : [],
    )

  const refused = await wants('hello')
  const hello = await nextAsk()
  assert.deepEqual(
    { title: hello.title, sub: hello.sub, text: hello.quote?.text, for: hello.for },
    {
      title: 'Send a note?',
      sub: 'To Ada, as you.',
      text: 'hello',
      for: 'your chat “write to Ada”',
    },
  )
  await events.next('signals')
  assert.deepEqual((await ask('GET', '/signals')).body.amber, ['chat', 'notes', 'inbox'])
  assert.equal((await ask('GET', `/chats/${refused}`)).body.state, 'waiting')
  await answer(hello, { value: 'no' })
  assert.deepEqual(await results(2), [
    'state: failed',
    'summary: Not run: the person said no (they pressed “Don’t send”). Stopped: nothing was sent.',
  ])
  assert.deepEqual(await sent(), [])

  const cut = await wants('hi', 'bye')
  await answer(await nextAsk(), { value: 'send', edited: 'Dear Ada' })
  const bye = await nextAsk()
  assert.deepEqual(await sent(), ['Dear Ada'])
  await running.kill()

  const again = await startEngine(t, home)
  const late = await again.ask('POST', `/asks/${bye.id}`, { value: 'send' })
  assert.deepEqual(
    { status: late.status, error: late.body.error },
    {
      status: 409,
      error: 'This question closed: the Tessary restarted, and the work it was for ended.',
    },
  )
  assert.equal((await again.ask('GET', `/runs/${bye.run}`)).body.state, 'interrupted')
  assert.deepEqual((await again.ask('GET', '/signals')).body.amber, [])
  assert.deepEqual(await sent(again), ['Dear Ada'], 'it is still on, and sent nothing more')
  await again.ask('POST', `/chats/${cut}/messages`, { text: 'and now?' })
  assert.deepEqual(await results(4), ['state: done', 'summary: Sent to Ada'])
})
