import assert from 'node:assert/strict'
import { appendFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { LoopMessage, SentEvent } from '#packages/agent'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import type { HelperAgent, HelperStep } from '#packages/helpers'
import { threadDir } from '../../places/sessions.ts'
import type { TraceHead } from '../../types/trace.ts'
import { ownSteps } from './own-steps.ts'
import { readSteps, readTrace, tracePath } from './trace-file.ts'
import { traceTurn } from './trace-turn.ts'

const KEY = 'tool:duckdb'
const head: TraceHead = {
  runner: 'helper',
  words: 'Claude Code · Opus, on your plan',
  model: { name: 'Opus', logo: 'claude-code', provider: 'Claude Code' },
  system: 'Find out.',
  tools: ['ask', 'call'],
  files: [],
}

async function start(t: TestContext) {
  const home = mkdtempSync(join(tmpdir(), 'lab-trace-'))
  const { e, add } = await testApp(t, undefined, { home })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  return { e, add }
}

const step = (id: string, state: HelperStep['state'], more: Partial<HelperStep> = {}) =>
  ({ kind: 'step', id, state, text: '', ...more }) as const
const agent = (state: HelperAgent['state'], more: Partial<HelperAgent> = {}) =>
  ({ kind: 'agent', id: 'a', state, ...more }) as const

test('a helper’s own steps are read while it works, without served tools and others’ steps', async (t) => {
  const { e } = await start(t)
  inEngine(e, () => {
    const record = threadDir(KEY)
    assert.deepEqual(ownSteps(record, 1), [])
    const { trace, helper } = traceTurn(KEY, 1, head)
    helper(step('s1', 'doing', { tool: 'mcp__tessary__ask', input: { question: 'Which?' } }))
    trace({ kind: 'call', id: 'served-1-ask', tool: 'ask', args: { question: 'Which?' } })
    helper(step('s1', 'done'))
    helper(step('s2', 'doing', { tool: 'shell', input: { command: ['bash', '-lc', 'ls'] } }))
    const ownWords = () =>
      ownSteps(record, 1).map(({ target, state, exit }) => ({ target, state, exit }))
    assert.deepEqual(ownWords(), [{ target: 'ls', state: 'doing', exit: undefined }])

    helper(step('s2', 'failed', { detail: 'No such\nfile', exit: 2 }))
    helper(step('s2', 'failed'))
    helper(step('s3', 'doing', { tool: 'Read', input: { file_path: 'a.md' } }))
    helper(agent('working', { step: 's3', tokens: 9, parent: 'b' }))
    helper({ kind: 'text', text: ' \n' })
    assert.deepEqual(ownWords(), [{ target: 'ls', state: 'failed', exit: 2 }])

    const lines = readTrace(record, 1)?.map(({ t: _, ...line }) => line)
    assert.deepEqual(lines?.slice(1), [
      { kind: 'call', id: 'served-1-ask', tool: 'ask', args: { question: 'Which?' } },
      {
        kind: 'call',
        id: 's2',
        tool: 'shell',
        args: { command: ['bash', '-lc', 'ls'] },
        own: true,
      },
      { kind: 'back', id: 's2', back: 'No such file', failed: true, exit: 2 },
      { kind: 'call', id: 's3', tool: 'Read', args: { file_path: 'a.md' }, own: true },
      { kind: 'agent', id: 'a', state: 'working', step: 's3' },
    ])
    assert.equal('files' in (lines?.[0] ?? {}), false)
  })
})

test('a round is kept as what it adds, and no line has what a function keeps secret', async (t) => {
  const { e, add } = await start(t)
  add('keys.save', () => ({ summary: 'Saved' }), { secret: () => 'Saving a key' })
  inEngine(e, () => {
    const record = threadDir(KEY)
    const { trace } = traceTurn(KEY, 2, head)
    const call = { id: 'c1', name: 'call', args: { name: 'keys.save', args: { key: 's3cret' } } }
    const system: LoopMessage = { role: 'system', content: 'Find out.' }
    const words: LoopMessage = { role: 'user', content: 'hello' }
    const sent = (round: number, messages: LoopMessage[]): SentEvent => ({
      kind: 'sent',
      round,
      model: 'm',
      messages: [system, ...messages],
      tools: [],
    })
    trace(sent(0, [words]))
    const tokens = { in: 5, out: 2, cached: 0 }
    trace({ kind: 'round', model: 'm', tokens, cost: null, ms: 7, text: '', calls: [call] })
    trace({ kind: 'call', id: 'c1', tool: 'call', args: call.args })
    trace({ kind: 'call', id: 'c2', tool: 'keys_save', args: { key: 's3cret' } })
    trace(sent(1, [words, { role: 'assistant', content: '', calls: [call] }]))

    const text = readFileSync(tracePath(record, 2), 'utf8')
    assert.ok(!text.includes('s3cret'))
    const rounds = readTrace(record, 2)?.filter((line) => line.kind === 'sent')
    const args = { name: 'keys.save', args: 'Saving a key' }
    const { t: _, ...second } = rounds?.[1] ?? { t: 0 }
    assert.deepEqual(second, {
      kind: 'sent',
      id: '2:1',
      base: '2:0',
      keep: 1,
      round: 1,
      model: 'm',
      messages: [{ role: 'assistant', content: '', calls: [{ ...call, args }] }],
    })
    assert.deepEqual(
      readSteps(record, 2)?.map(({ kind }) => kind),
      ['start', 'round', 'call', 'call'],
    )
  })
})

test('a trace is read on from its last whole line, past what is damaged', async (t) => {
  const { e } = await start(t)
  inEngine(e, () => {
    const record = threadDir(KEY)
    const { trace } = traceTurn(KEY, 1, head)
    const textsSaid = () =>
      readSteps(record, 1)?.flatMap((line) => (line.kind === 'said' ? line.text : []))
    trace({ kind: 'said', text: 'é' })
    assert.deepEqual(textsSaid(), ['é'])
    const line = '{"t":1,"kind":"said","text":"ü"}\n'
    appendFileSync(tracePath(record, 1), `\n{"t":\n${line.slice(0, 20)}`)
    assert.deepEqual(textsSaid(), ['é'])
    appendFileSync(tracePath(record, 1), line.slice(20))
    assert.deepEqual(textsSaid(), ['é', 'ü'])

    // The chat was thrown away, and another begins beside the same tab.
    traceTurn(KEY, 1, head)
    assert.deepEqual(textsSaid(), [])
  })
})

test('a turn whose trace can’t be written goes on', async (t) => {
  const { e } = await start(t)
  await inEngine(e, async () => {
    const record = threadDir(KEY)
    traceTurn(KEY, 1, head)
    rmSync(record, { recursive: true })
    appendFileSync(record, '')
    const { trace } = traceTurn(KEY, 1, head)
    trace({ kind: 'said', text: 'words' })
    assert.deepEqual(
      { steps: ownSteps(record, 1), whole: readTrace(record, 1) },
      { steps: [], whole: undefined },
    )
  })
})
