import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import type { Ask } from '#packages/contracts'
import type { FileDiff } from '#packages/diffs'
import { fakeClaude } from './fakes/claude-code/fake-claude.ts'
import { openaiServer } from './fakes/openai-server.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface View {
  id: string
  title: string
  state: string
  from?: { label: string }
  items: { kind: string; text?: string; target?: string; diff?: FileDiff[]; ask?: Ask }[]
}

interface Chat {
  items: {
    kind: string
    markdown?: string
    work?: { state: string; open: string; stage: { said: object[] } }
  }[]
}

/** A home with a Claude Code that is signed in, and a project beside it. */
async function start(t: TestContext, before = async (_home: string) => {}) {
  const home = scratchHome()
  await before(home)
  const claude = fakeClaude(home)
  const folder = join(dirname(home), 'shop')
  mkdirSync(folder)
  const running = await startEngine(t, home, { HOME: dirname(home), SHELL: '/bin/sh' })
  const opened = await running.ask('POST', '/code/projects', { folder })
  assert.equal(opened.status, 200, JSON.stringify(opened.body))
  return { home, claude, folder, running }
}

const rests = ({ state }: View) => state !== 'working' && state !== 'waiting'
const linesOf = ({ items }: View) =>
  items.map(({ kind, text, target, ask }) => {
    return `${kind}: ${ask ? `${ask.title} ${ask.answer?.label}` : (text ?? target)}`
  })

test('a coding session is asked for, followed, steered, stopped and carried on later', async (t) => {
  const { home, claude, folder, running } = await start(t)
  const { ask } = running
  const [tested, late] = [join(folder, 'tested'), join(folder, 'late')]
  const question = { question: 'Which colour?', options: [{ label: 'Red' }, { label: 'Blue' }] }
  claude.play({
    plays: [
      [
        {
          tool: 'Write',
          input: { file_path: join(folder, 'cart.ts'), content: 'one\ntwo\n' },
          before: null,
        },
        { asks: 'AskUserQuestion', input: { questions: [question] } },
        { asks: 'Bash', input: { command: 'make' }, output: 'made' },
        { tool: 'Bash', input: { command: 'make test' }, until: tested },
        'Made it.',
      ],
    ],
  })
  const begun = await ask<View>('POST', '/code/sessions', {
    project: 'shop',
    request: 'Make a cart',
  })
  const at = `/code/sessions/${begun.body.id}`
  const answer = async (title: string, value: string) => {
    const [asked] = await running.when<Ask[]>('/asks', ([first]) => first?.title === title)
    await ask('POST', `/asks/${asked?.id}`, { value })
  }
  const doing = (what: string) =>
    running.when<View>(at, ({ items }) => items.at(-1)?.target === what)
  await answer('Which colour?', 'choice-1')
  await answer('Allow Claude Code to use Bash?', 'yes')
  await doing('make test')
  await ask('POST', `${at}/say`, { text: 'And a till' })
  // Words that come to it after its step has ended begin another answer.
  while (!JSON.stringify(claude.starts()).includes('And a till')) await wait(10)
  writeFileSync(tested, '')
  const done = await running.when(at, rests)
  assert.deepEqual(linesOf(done), [
    'me: Make a cart',
    'step: cart.ts',
    'step: ',
    'ask: Which colour? Blue',
    'step: make',
    'ask: Allow Claude Code to use Bash? Allow',
    'step: make test',
    'me: And a till',
    'said: Made it.',
  ])
  const [cart] = done.items.flatMap(({ diff }) => diff ?? [])
  assert.deepEqual(
    { path: cart?.path, kind: cart?.kind, added: cart?.added },
    { path: 'cart.ts', kind: 'new', added: 2 },
  )

  claude.play({ plays: [[{ tool: 'Bash', input: { command: 'make all' }, until: late }, 'No.']] })
  await ask('POST', `${at}/say`, { text: 'All of it' })
  await doing('make all')
  const { body: stopping } = await ask('POST', `${at}/stop`)
  assert.equal(stopping.stopping, true)
  writeFileSync(late, '')
  const stopped = await running.when(at, rests)
  assert.equal(stopped.state, 'stopped')
  assert.equal(linesOf(stopped).at(-1), 'note: Stopped, as you asked.')

  await running.stop()
  const again = await startEngine(t, home)
  assert.deepEqual((await again.ask('GET', at)).body, stopped)
  claude.play({ plays: [['Still here.']] })
  await again.ask('POST', `${at}/say`, { text: 'Still there?' })
  const last = await again.when(at, rests)
  assert.equal(linesOf(last).at(-1), 'said: Still here.')
  const turns = claude.starts().filter(({ args }) => args[0] === '-p')
  const resumed = turns.map(({ args }) => args.includes('--resume'))
  assert.deepEqual(resumed, [false, true, true], 'it goes on in its own session')
})

test('an agent has code changed, and tells the chat what came of it', async (t) => {
  const server = await openaiServer()
  t.after(server.close)
  const { running } = await start(t, (home) =>
    settle(home, (e) =>
      e.models.providers.connect('address', { address: server.address, name: 'My Box' }),
    ),
  )
  const { ask } = running
  const args = { project: 'shop', request: 'Say hi' }
  server.script(
    { calls: [{ name: 'call', arguments: { name: 'code.change', args } }] },
    { text: 'It is on it.' },
    { text: 'It said hi.' },
  )
  const { body } = await ask<{ chat: { id: string } }>('POST', '/requests', {
    text: 'have the shop say hi',
    model: '@my-box/org/tiny',
  })
  const chat = await running.when<Chat>(`/chats/${body.chat.id}`, ({ items }) => {
    return items.at(-1)?.markdown === 'It said hi.'
  })
  const work = chat.items.find(({ kind }) => kind === 'work')?.work
  assert.deepEqual(
    { state: work?.state, said: work?.stage.said, open: work?.open.split('/').slice(0, 4) },
    { state: 'done', said: [{ kind: 'said', text: 'Hi' }], open: ['#', 'code', 'shop', 'session'] },
  )
  const { body: session } = await ask<View>('GET', `/code/sessions/${work?.open.split('/')[4]}`)
  assert.equal(session.from?.label, 'From your chat “have the shop say hi”')

  const more = { session: session.id, text: 'Say it again' }
  server.script(
    { calls: [{ name: 'call', arguments: { name: 'code.send_message', args: more } }] },
    { text: 'It goes on.' },
    { text: 'It said hi again.' },
  )
  await ask('POST', `/chats/${body.chat.id}/messages`, { text: 'once more' })
  await running.when<Chat>(`/chats/${body.chat.id}`, ({ items }) =>
    items.some(({ markdown }) => markdown === 'It said hi again.'),
  )
})
