import assert from 'node:assert/strict'
import { lstatSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { openaiServer } from './fakes/openai-server.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface Chat {
  items: { kind: string; markdown?: string; work?: { stage?: { card?: { model: string } } } }[]
}

test('a chat’s agent has a red chair made, and a design follows it', async (t) => {
  const server = await openaiServer()
  t.after(server.close)
  const home = scratchHome()
  await settle(home, (e) =>
    e.models.providers.connect('address', { address: server.address, name: 'My Box' }),
  )
  // Nobody looks at a picture of it here, and Chrome takes its time.
  const env = { AI_MOCK: '1', AI_MOCK_SPEED: '50', TESSARY_CHROME: '/none' }
  const { ask, when } = await startEngine(t, home, env)

  const args = { words: 'a red chair' }
  server.script(
    { calls: [{ name: 'call', arguments: { name: 'threed.make', args } }] },
    { text: 'It is on it.' },
    { text: 'It is there.' },
  )
  const request = { text: 'make me a red chair', model: '@my-box/org/tiny' }
  const { body } = await ask<{ chat: { id: string } }>('POST', '/requests', request)
  const { items } = await when<Chat>(
    `/chats/${body.chat.id}`,
    (chat) => chat.items.at(-1)?.markdown === 'It is there.',
  )
  const work = items.find(({ kind }) => kind === 'work')?.work
  assert.partialDeepStrictEqual(work, {
    state: 'done',
    title: 'Red chair',
    cost: 0.0612,
    stage: { card: { state: 'done', line: '3D · from words · Quick · TRELLIS.2 · paid' } },
  })

  await ask('POST', '/design/projects', { name: 'Shop' })
  const model = work?.stage?.card?.model
  const { body: use } = await ask('POST', `/threed/models/${model}/design`, { live: true })
  assert.match(String(use.said), /^In Shop’s assets as Red chair, live/)
  const designs = join(home, 'work/Design')
  const link = readdirSync(designs, { recursive: true }).find((file) => /\.glb$/.test(String(file)))
  assert.ok(lstatSync(join(designs, String(link))).isSymbolicLink())
})
