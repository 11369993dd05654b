import assert from 'node:assert/strict'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { Card } from '#packages/contracts'
import { fakeClaude } from './fakes/claude-code/fake-claude.ts'
import { openaiServer } from './fakes/openai-server.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

const MODEL = '@my-box/org/tiny'
const HOME = `export const title = 'Home'

export default function Home() {
  return <main className="home"><h1>Green tea</h1></main>
}
`

interface Detail {
  project: { id: string; name: string; targets: string[]; screens: number; from?: string }
  screens: { id: string; name: string; file: string; version: number; targets: string[] }[]
  versions: { n: number; line: string }[]
  drawing?: object
  error?: { line: string; fix?: { label: string } }
}

interface Chat {
  items: { kind: string; markdown?: string; work?: Record<string, unknown> }[]
}

/** A home whose person has their own model server, with Claude Code beside it. */
async function start(t: TestContext) {
  const server = await openaiServer()
  t.after(server.close)
  const home = scratchHome()
  const claude = fakeClaude(home)
  await settle(home, (e) =>
    e.models.providers.connect('address', { address: server.address, name: 'My Box' }),
  )
  return { server, home, claude, running: await startEngine(t, home) }
}

const isDrawn = ({ versions, drawing }: Detail) => versions.length > 0 && !drawing

test('a design is asked for, drawn by one’s own model, and played live', async (t) => {
  const { server, running } = await start(t)
  const { ask } = running
  await ask('POST', '/models/add', { provider: 'my-box', model: 'org/tiny' })
  server.script(
    {
      calls: [
        { name: 'write_file', arguments: { path: 'src/screens/Home.tsx', content: HOME } },
        {
          name: 'write_file',
          arguments: { path: 'src/screens/Menu.tsx', content: 'export const a = 1' },
        },
      ],
    },
    { text: 'Drew a tea shop.' },
    { calls: [{ name: 'delete_file', arguments: { path: 'src/screens/Menu.tsx' } }] },
    { text: 'Drew a calm tea shop.' },
  )
  const input = { goal: 'A tea shop', by: MODEL }
  const { body: card } = await ask<Card>('POST', '/functions/design.task', { input })
  assert.equal(card.summary, 'Design is working on “A tea shop” in Tea shop, drawn by tiny · free')
  const id = card.open?.split('/')[2]
  const { screens } = await running.when<Detail>(`/design/projects/${id}`, isDrawn)
  assert.deepEqual(
    screens.map(({ name, version }) => [name, version]),
    [['Home', 1]],
  )
  const { body: work } = await ask('GET', `/design/work/${card.task}`)
  assert.partialDeepStrictEqual(work, {
    live: { src: `/design/live/${id}/home`, page: 'Home' },
    by: { name: 'tiny', tier: 'free' },
  })

  const { status, headers, body: page } = await ask<string>('GET', `/design/live/${id}/home`)
  assert.equal(status, 200)
  assert.match(
    headers.get('content-security-policy') ?? '',
    /^sandbox allow-scripts; default-src 'none'/,
  )
  assert.ok(page.includes('Green tea'))
  const { status: none, body: said } = await ask('GET', '/design/live/none/x')
  assert.deepEqual({ none, said }, { none: 404, said: 'That design isn’t here.' })
})

test('what the window presses changes a design, and says what can’t be', async (t) => {
  const { claude, home, running } = await start(t)
  const { ask } = running
  const press = async (path: string, body: object) => {
    const answer = await ask<Record<string, unknown>>('POST', path, body)
    return answer.body
  }
  const { id } = await press('/design/projects', {})
  const one = `/design/projects/${id}`
  assert.partialDeepStrictEqual((await ask('GET', one)).body, {
    name: 'Untitled',
    from: 'empty',
    targets: ['desktop'],
    screens: [],
  })
  assert.equal(
    (await press(`${one}/targets`, { add: 'website' })).line,
    'Desktop is a target already.',
  )
  assert.deepEqual((await press(`${one}/targets`, { add: ['phone'] })).targets, [
    'desktop',
    'phone-app',
  ])
  for (const _ of [1, 2]) {
    const input = { mode: 'blank', project: id, name: 'Home' }
    assert.equal((await press('/functions/design.screen', { input })).summary, 'Added Home')
  }
  const { versions, screens } = (await ask<Detail>('GET', one)).body
  assert.deepEqual(
    [versions.map(({ n, line }) => `${n} ${line}`), screens.map(({ name }) => name)],
    [
      ['3 New screen: Home', '2 New screen: Home', '1 Phone app is a target now'],
      ['Home', 'Home'],
    ],
  )

  await press(`${one}/screens/home/comments`, { x: 1.7, y: -2, text: 'hi' })
  const { line } = await press(`${one}/change`, { request: ' ' })
  assert.equal(line, 'Say what should change.')
  assert.equal(await press('/design/projects/none/change', { request: 'x' }), null)

  const notes = join(home, 'work/Design/Untitled/src/notes.txt')
  assert.ok(existsSync(dirname(notes)))
  const writes = { tool: 'Write', input: { file_path: notes, content: 'x' }, writes: true }
  claude.play({
    plays: [
      [writes, 'Done.'],
      [writes, 'Done.'],
    ],
  })
  await press(`${one}/change`, {
    request: 'calmer',
    scope: { kind: 'screen', target: 'home' },
    who: { drawnBy: 'claude-code' },
  })
  const { error } = await running.when<Detail>(one, (shown) => shown.error)
  assert.partialDeepStrictEqual(error, {
    line: 'What Claude Code made doesn’t fit the design: These files are outside what this request may change, so put them back as they were: src/notes.txt.',
    fix: { label: 'Draw it with Built-in' },
  })
  assert.equal(existsSync(notes), false)
})

test('an agent has a design drawn, and the chat shows its screens as they come', async (t) => {
  const { claude, home, running, server } = await start(t)
  const { ask } = running
  const input = {
    file_path: join(home, 'work/Design/Tea shop/src/screens/Home.tsx'),
    content: HOME,
  }
  claude.play({ plays: [[{ tool: 'Write', input, writes: true }, 'Drew a tea shop.']] })
  const args = { goal: 'A tea shop', by: { helper: 'claude-code' } }
  server.script(
    { calls: [{ name: 'call', arguments: { name: 'design.task', args } }] },
    { text: 'It is on it.' },
    { text: 'It is there.' },
  )
  const { body } = await ask<{ chat: { id: string } }>('POST', '/requests', {
    text: 'draw me a tea shop',
    model: MODEL,
  })
  const chat = await running.when<Chat>(`/chats/${body.chat.id}`, ({ items }) => {
    return items.at(-1)?.markdown === 'It is there.'
  })
  const work = chat.items.find(({ kind }) => kind === 'work')?.work
  assert.partialDeepStrictEqual(work, {
    state: 'done',
    stage: { app: 'design', pages: [{ name: 'Home', state: 'drawn', version: 1 }] },
    end: { said: 'v1 · Drew a tea shop', changed: ['Home: drawn, version 1'] },
  })
})
