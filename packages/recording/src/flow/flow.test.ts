import assert from 'node:assert/strict'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { engine } from '#packages/engine'
import type { HelperTap } from '#packages/helpers'
import { Clock, Ids, Net } from '#packages/store/light.ts'
import { sealTable } from '../mask/table.ts'
import type { FlowReport, FlowSeams, MaskTable } from '../types/index.ts'
import { busyNote } from './busy-note.ts'
import { flowFromEnv } from './flow-from-env.ts'
import { holdTo } from './hold-to.ts'

const KEY = 'xoxb-a-key-of-slack'

/** A flow’s environment in a folder of its own. `world` is the body of a plays module’s `world`. */
function scratch(t: TestContext, world = 'return {}') {
  const dir = mkdtempSync(join(tmpdir(), 'tessary-flow-'))
  t.after(() => {
    rmSync(dir, { recursive: true })
    assert.deepEqual(swapped(), [], 'every seam was put back')
  })
  const plays = join(dir, 'plays.mjs')
  const keys = join(dir, 'keys.json')
  writeFileSync(plays, `export function world({ home }) { ${world} }`)
  writeFileSync(keys, JSON.stringify({ keys: { mine: KEY, same: KEY }, keychain: { slack: KEY } }))

  const taps: (HelperTap | null)[] = []
  const seams: FlowSeams = {
    whatsapp: { use() {}, real: async () => assert.fail('WhatsApp isn’t used') },
    helpers: [{ helper: 'codex', use: (tap) => void taps.push(tap), bin: null }],
    made: () => [],
  }
  const env = (mode: string, more: NodeJS.ProcessEnv = {}) => ({
    TESSARY_FLOW: `${mode}:${join(dir, 'a flow')}/`,
    TESSARY_HOME: join(dir, 'home'),
    TESSARY_FLOW_PLAYS: plays,
    TESSARY_FLOW_KEYS: keys,
    ...more,
  })
  return { dir, keys, taps, seams, env }
}

const swapped = () =>
  Object.entries({ Clock, Ids, Net }).flatMap(([name, seam]) => (seam.real() ? [] : name))

for (const [why, more, message] of [
  ['another form', { TESSARY_FLOW: 'replay:' }, /^TESSARY_FLOW is record:.*, not replay:$/],
  ['no home', { TESSARY_HOME: '' }, /^A flow runs on a scratch home/],
  ['odd accounts', { TESSARY_FLOW_ACCOUNTS: 'gh:ada' }, /^TESSARY_FLOW_ACCOUNTS is/],
  ['a play in a real run', { AI_MOCK: '1' }, /^A real run won’t start: AI_MOCK is on/],
  [
    'gh without a sign-in',
    { TESSARY_FLOW_ACCOUNTS: 'gh=ada' },
    /didn’t say who it is signed in as/,
  ],
] as const) {
  test(`no flow starts with ${why}, and the keys are gone`, async (t) => {
    const programs = '({ code: 1, out: "", err: "" })'
    const { keys, seams, env } = scratch(
      t,
      `return { programs: { exec: async () => ${programs} } }`,
    )
    await assert.rejects(flowFromEnv(seams, env('real', more)), { message })
    assert.ok(!existsSync(keys))
  })
}

test('a recording that can’t begin puts every seam back', async (t) => {
  const failing = 'return { programs: { exec: async () => ({ code: 1, out: "", err: "" }) } }'
  const { seams, taps, env } = scratch(t, failing)
  const more = { TESSARY_FLOW_ACCOUNTS: 'gh=ada' }
  await assert.rejects(flowFromEnv(seams, env('record', more)), { name: 'FenceRefused' })
  assert.equal(taps.at(-1) ?? null, null)
})

test('a real run counts what it cost and posted, and keeps nothing', async (t) => {
  const { dir, taps, seams, env } = scratch(
    t,
    `return { fetch: async (url) => Response.json(String(url).includes('slack')
      ? { ok: true, channel: 'C1', ts: '1.2', message: { text: 'Hi' } }
      : { usage: { cost: 0.5 } }) }`,
  )
  const report = join(dir, 'report.json')
  const flow = await flowFromEnv(seams, env('real', { TESSARY_FLOW_REPORT: report }))
  const post = 'https://slack.com/api/chat.postMessage'
  await Net.fetch(post, { headers: { authorization: `bearer ${KEY}` } })
  await Net.fetch('https://openrouter.ai/api/v1/chat/completions')
  taps[0]?.onLine?.('{"type": "result"}', { helper: 'codex', folder: '' })
  await flow?.connect.keychain?.set('other', 'typed')
  // The copies are read beside.
  await new Promise((resolve) => setTimeout(resolve, 20))
  flow?.stop()
  assert.deepEqual(JSON.parse(readFileSync(report, 'utf8')), {
    mode: 'real',
    flow: 'a flow',
    misses: [],
    unplayed: 0,
    cost: { openrouter: 0.5 },
    calls: 2,
    real: false,
    made: [{ slack: { channel: 'C1', ts: '1.2', text: 'Hi', key: 'mine' } }],
    helpers: 1,
    hot: null,
    refused: [],
    keychain: { slack: 'mine', other: null },
  } satisfies FlowReport)
  assert.equal(taps.at(-1), null)
})

test('what was typed while it recorded stands nowhere, and plays back with another key', async (t) => {
  const { dir, keys, seams, env } = scratch(
    t,
    'return { fetch: async () => Response.json({ a: 1 }) }',
  )
  const ask = async (key: string) => {
    const answer = await Net.fetch(`https://api.example.com/?appid=${key}`)
    return answer.json()
  }
  const recording = await flowFromEnv(seams, env('record'))
  // It is tried before it is kept.
  await ask('typed-key')
  await recording?.connect.keychain?.set('weather', 'typed-key')
  await ask('typed-key')
  recording?.stop()
  const calls = readFileSync(join(dir, 'a flow/calls.jsonl'), 'utf8')
  assert.ok(!calls.includes('typed-key'))

  writeFileSync(keys, JSON.stringify({ keys: { weather: 'another-key' } }))
  const replay = await flowFromEnv(seams, env('replay'))
  assert.deepEqual([await ask('another-key'), await ask('another-key')], [{ a: 1 }, { a: 1 }])
  assert.partialDeepStrictEqual(replay?.stop(), { misses: [], unplayed: 0 })
})

test('a recording through the mask asks for the real person, and holds the demo one', async (t) => {
  const { dir, seams, env } = scratch(t)
  const table: MaskTable = {
    rows: [{ kind: 'value', real: ['Grace Hopper'], demo: ['Mira Solenbach'] }],
  }
  const maskKeychain = { get: async () => sealTable(table) }
  const recording = await flowFromEnv(seams, env('record', { TESSARY_FLOW_PLAYS: '' }), {
    maskKeychain,
  })
  const args = ['-c', 'echo "$1"; echo "$1" | cut -c7-9', 'sh', 'Mira Solenbach']
  const result = await recording?.engine.programs?.exec?.('/bin/sh', args)
  recording?.stop()
  assert.equal(result?.out, 'Mira Solenbach\nHop\n')
  assert.ok(!readFileSync(join(dir, 'a flow/calls.jsonl'), 'utf8').includes('Grace'))
  const { mask } = JSON.parse(readFileSync(join(dir, 'a flow/flow.json'), 'utf8'))
  assert.match(mask, /^[0-9a-f]{16}$/)
})

test('the busy note counts a stream until it was read', async (t) => {
  const file = join(scratch(t).dir, 'busy.json')
  const busy = busyNote(file)
  const inflight = async () => {
    await new Promise((resolve) => setTimeout(resolve, 200))
    return JSON.parse(readFileSync(file, 'utf8')).inflight
  }
  const headers = { 'content-type': 'text/event-stream' }
  const response = await busy.fetch(async () => new Response('data: 1\n\n', { headers }))('')
  const before = await inflight()
  await response.text()
  assert.deepEqual({ before, after: await inflight() }, { before: 1, after: 0 })
  busy.stop()
})

for (const [left, spent, limit] of [
  [2.999, 0, 2.99],
  [2.3, 0, 2.3],
  [1, 0.5, 1.5],
  [-1, 0.5, 0],
] as const) {
  test(`${left} dollars more after ${spent} is a limit of ${limit}`, (t) => {
    const e = engine({ memory: true, quiet: true, env: {} })
    t.after(e.close)
    const run = { app: 'lab', function: 'lab.run', origin: 'app', what: 'Counting' } as const
    e.runs.start({ ...run, provider: 'OpenRouter', cost: spent })
    assert.equal(holdTo(left, e.models).openrouter, limit)
    assert.deepEqual(e.models.ledger.limitOf('openrouter'), { kind: 'fixed', usd: limit })
  })
}
