import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ThreadView } from '../core/tessary/engine/types/threads.ts'
import { homeWithPhone, until } from './home-with-phone.ts'

const linesOf = ({ turns }: ThreadView) =>
  turns.map((turn) => {
    if ('text' in turn) return `${turn.by}: ${turn.text} ${turn.from ?? ''}`.trim()
    if ('file' in turn) return `file: ${turn.file.name.split('-').at(-1)} ${turn.file.size}`
    return 'end' in turn ? turn.end.words : turn.id
  })

test('a phone starts a chat, follows it, goes on in it and stops it', async (t) => {
  const { server, phone, ask } = await homeWithPhone(t)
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
