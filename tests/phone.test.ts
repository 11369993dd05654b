import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { ThreadView } from '../core/tessary/engine/types/threads.ts'
import { openaiServer } from './fakes/openai-server.ts'
import { fakePhone } from './fakes/phone.ts'
import { fakeRelay } from './fakes/relay.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

/** A home with a model server and a handle, whose person has paired a phone. */
async function start(t: TestContext) {
  const [server, relay] = [await openaiServer(), await fakeRelay()]
  t.after(server.close)
  t.after(() => relay.close())
  const home = scratchHome()
  await settle(home, async (e) => {
    e.store.settings.set('tessary', { origin: relay.origin })
    await e.models.providers.connect('address', { address: server.address, name: 'My Box' })
  })
  const { ask } = await startEngine(t, home, {
    TESSARY_SECRETS_KEY: 'the tests’ key, which is long enough',
  })
  await ask('POST', '/models/add', { provider: 'my box', model: 'org/tiny' })
  await ask('PUT', '/models/who/chat/agent', { by: { model: 'tiny' } })
  const joined = await ask('POST', '/tessary/join', { handle: 'ada' })
  assert.equal(joined.status, 200, JSON.stringify(joined.body))

  const phone = fakePhone(relay, { name: 'Ada’s phone' })
  t.after(phone.close)
  const { body } = await ask<{ pairing: { digits: string } }>('POST', '/tessary/pair/start')
  await phone.offer(body.pairing.digits.replace(' ', ''))
  await until(
    () => ask<{ pairing?: { state: string } }>('GET', '/tessary'),
    ({ pairing }) => pairing?.state === 'offered',
  )
  assert.equal((await ask('POST', '/tessary/pair/accept', {})).status, 200)
  await phone.joined()
  return { server, phone, ask }
}

/** What is asked for, once it looks so. */
async function until<Shown>(ask: () => Promise<{ body: Shown }>, looks: (shown: Shown) => unknown) {
  for (let tries = 0; ; tries++) {
    const { body } = await ask()
    if (looks(body)) return body
    assert.ok(tries < 400, `it stays ${JSON.stringify(body)}`)
    await new Promise((later) => setTimeout(later, 25))
  }
}

const linesOf = ({ turns }: ThreadView) =>
  turns.map((turn) => {
    if ('text' in turn) return `${turn.by}: ${turn.text} ${turn.from ?? ''}`.trim()
    if ('file' in turn) return `file: ${turn.file.name.split('-').at(-1)} ${turn.file.size}`
    return 'end' in turn ? turn.end.words : turn.id
  })

test('a phone starts a chat, follows it, goes on in it and stops it', async (t) => {
  const { server, phone, ask } = await start(t)
  const view = () => phone.ask(`GET /tessary/threads/${id}`) as Promise<{ body: ThreadView }>
  const rests = ({ thread }: ThreadView) => thread.state === 'done'

  server.script({ text: 'Roses are red.' })
  const note = { name: 'note.txt', data: Buffer.from('About roses').toString('base64') }
  const begun = await phone.ask('POST /tessary/threads', {
    text: 'Write a poem',
    attachments: [note],
  })
  assert.equal(begun.status, 200, JSON.stringify(begun.body))
  const { id } = begun.body
  await phone.next('event', ({ events }) =>
    events.some((event: { id?: string }) => event.id === id),
  )
  const first = await until(view, rests)
  assert.deepEqual(linesOf(first), [
    'you: Write a poem Ada’s phone',
    'file: note.txt 11',
    'mac: Roses are red.',
    'Worked',
  ])
  const [, file] = first.turns
  const { body: fetched } = await phone.ask(`GET /tessary/files/${file?.id}`)
  assert.equal(fetched.data, note.data)

  const answer = Promise.withResolvers<void>()
  t.after(() => answer.resolve())
  server.script({ text: 'Violets are blue.', after: answer.promise })
  await phone.ask(`POST /tessary/threads/${id}/say`, { text: 'Another' })
  await server.asked(2)
  const { body: today } = await phone.ask('GET /tessary/today')
  assert.equal(today.macs[0].line, 'working on “Write a poem”')
  const { body: working } = await phone.ask('GET /tessary/threads?state=working')
  assert.deepEqual(
    working.threads.map((thread: { id: string }) => thread.id),
    [id],
  )

  assert.equal((await phone.ask(`POST /tessary/threads/${id}/stop`)).status, 200)
  const stopped = await until(view, rests)
  assert.deepEqual(linesOf(stopped).slice(4), ['you: Another Ada’s phone', 'Stopped'])
  assert.equal(stopped.thread.line, 'Stopped')

  // What is deleted on the computer is gone from the phone, as long as nobody brings it back.
  assert.equal((await ask('DELETE', `/chats/${id}`)).status, 200)
  assert.equal((await phone.ask(`GET /tessary/threads/${id}`)).status, 404)
})
