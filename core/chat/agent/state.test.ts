import assert from 'node:assert/strict'
import { test } from 'node:test'
import { platformWords } from '#packages/os'
import { addConnector, addExtension, addFunction, testEngine } from '../engine/test-engine.ts'
import { directives } from './directives.ts'
import { chatState, lines, nowLine } from './state.ts'

const words = platformWords('darwin')
const nameOf = (id: string) => id.toUpperCase()

test('the agent is told of every owner, service, helper and company', async (t) => {
  const helpers = { 'Claude Code': 'ready', Codex: 'not_installed' }
  const { e } = await testEngine(t, { key: 'k', connected: ['github'], helpers })
  addExtension(e, 'inbox', { name: 'Inbox', line: 'what came in', guide: 'Read it first.' })
  addExtension(e, 'convert', { name: 'Convert', line: 'other formats' })
  addConnector(e, 'github', 'GitHub', 'your code')
  addConnector(e, 'figma', 'Figma', 'your designs')
  addConnector(e, 'notes', 'Notes', 'your notes')
  addFunction(e, 'convert.read')
  addFunction(e, 'github.read', ['github'])
  addFunction(e, 'inbox.read')
  addFunction(e, 'inbox.find', ['github', 'figma'])
  addFunction(e, 'inbox.inner', ['notes'], 'tool')
  addFunction(e, 'web.read')

  const apps = lines(e)
  assert.deepEqual(apps, [
    { id: 'convert', name: 'Convert', line: 'other formats', functions: 1 },
    { id: 'github', name: 'GitHub', line: 'your code, connected', functions: 1, account: true },
    {
      id: 'inbox',
      name: 'Inbox',
      line: 'what came in, not connected',
      functions: 2,
      guide: 'Read it first.',
      account: true,
    },
    { id: 'web', name: 'web', line: 'search shows what it does', functions: 1 },
  ])

  const connected = [{ id: 'github', name: 'GitHub' }]
  const state = chatState(e, { apps, connected, nameOf, model: 'Luna', words })
  const text = directives(state)
  assert.match(text, /^You work for one person, on their Mac and in the accounts they use\. /)
  assert.ok(
    text.includes(`
Everything you can do is a function, owner.function: 5 in 4 owners.
The workspaces:
- Inbox (inbox.*): Read it first.
Also: convert, web.
search shows a function's line; call runs it.

`),
  )
  assert.equal(
    text.slice(text.indexOf('Here now:')),
    `Here now:
this device: a Mac
connected: GitHub (github.*, inbox.*)
not connected: FIGMA (inbox.*), NOTES
helpers: Claude Code is ready, Codex isn’t installed
model companies: connected OpenRouter, Claude Code; not connected Anthropic, OpenAI, Hugging Face, Runware
you run on: Luna`,
  )
  const inFlow = directives(chatState(e, { apps, connected, nameOf, words, flow: true }))
  assert.ok(text.includes('design.task') && !inFlow.includes('design.task'))
})

test('with nothing connected and no workspace, every owner has its own line', async (t) => {
  const { e } = await testEngine(t)
  addFunction(e, 'mail.read', ['mail'])
  addFunction(e, 'web.read')
  const state = chatState(e, { apps: lines(e), connected: [], nameOf, words })
  const text = directives({ ...state, name: 'Mira' })
  assert.match(text, /^You work for Mira, on/)
  assert.match(text, /owners\.\nmail: .*, not connected\nweb: .*\nsearch shows/)
  assert.match(text, /\nconnected: no account yet\nnot connected: MAIL \(mail\.\*\)\nmodel comp/)
  assert.match(text, /\nmodel companies: not connected OpenRouter, [^;]*$/)
})

for (const [at, line] of [
  [new Date(2026, 11, 21, 18, 5), 'now: Mon 21 Dec 2026, 18:05'],
  [new Date(2027, 0, 3, 0, 5), 'now: Sun 3 Jan 2027, 00:05'],
] as const) {
  test(line, () => assert.equal(nowLine(at.getTime()), line))
}
