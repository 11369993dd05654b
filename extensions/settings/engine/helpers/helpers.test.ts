import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { codingHelpers, type HelperDetection } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import type { HelperRow } from '../types.ts'
import { act } from './press.ts'

/** A computer whose Claude Code is as `claude` says; `path` is where other helpers are found. */
async function start(t: TestContext) {
  const path = mkdtempSync(join(tmpdir(), 'settings-helpers-'))
  t.after(() => rmSync(path, { recursive: true }))
  const claude: { now: HelperDetection; looks: number; signedIn: PromiseWithResolvers<void> } = {
    now: { state: 'not_installed' },
    looks: 0,
    signedIn: Promise.withResolvers(),
  }
  const done = claude.signedIn.promise.then(() => ({ ok: true, said: '' }))
  const answers: string[] = []
  let onLine: ((line: string) => void) | undefined
  const helpers = codingHelpers({
    home: path,
    env: { PATH: path },
    drivers: {
      'claude-code': {
        ...fakeHelper([]).driver,
        async detect() {
          claude.looks++
          return claude.now
        },
        login(options) {
          onLine = options?.onLine
          return { answer: (code) => void answers.push(code), stop() {}, done }
        },
      },
      codex: { ...fakeHelper([]).driver, detect: async () => ({ state: 'not_installed' }) },
    },
  })
  t.after(helpers.stop)
  const app = await testApp(t, join(import.meta.dirname, '../..'), { codingHelpers: helpers })
  const told: unknown[] = []
  t.mock.method(app.e.events, 'emit', ({ app, what }: Record<string, unknown>) => {
    if (app === 'settings') told.push(what)
  })
  const rows = async () => (await app.ask<HelperRow[]>('GET /settings/helpers')).body
  return {
    ...app,
    path,
    claude,
    told,
    answers,
    /** What the program prints as it signs in. */
    says: (line: string) => onLine?.(line),
    rows,
    row: async (id: string) => (await rows()).find((row) => row.id === id),
  }
}

test('a helper is signed in to, and then shown as whoever it is signed in with', async (t) => {
  const { ask, claude, told, answers, says, rows, row } = await start(t)
  assert.deepEqual(await rows(), [
    { id: 'claude-code', state: 'missing' },
    { id: 'codex', state: 'missing' },
    { id: 'built-in', state: 'ready' },
  ])
  await rows()
  assert.equal(claude.looks, 1, 'a look is kept')

  claude.now = { state: 'signed_out', bin: '/none/claude' }
  const { body } = await ask<HelperRow[]>('POST /settings/helpers/claude-code/sign-in')
  assert.deepEqual(body[0], { id: 'claude-code', state: 'waiting' })
  says('Open https://claude.example/sign-in in your browser.')
  says('Paste the code here >')
  const link = 'https://claude.example/sign-in'
  assert.deepEqual((await row('claude-code'))?.setup, { link, asks: true })
  const sent = await ask<HelperRow[]>('POST /settings/helpers/claude-code/code', { code: ' x-1 ' })
  assert.deepEqual(sent.body[0]?.setup, { link, asks: true, sent: true })
  assert.deepEqual(answers, ['x-1'])

  const before = told.splice(0)
  assert.equal(before.length, 4, 'at its begin, and when it needs the person')
  claude.now = { state: 'ready', bin: '/none/claude', how: 'claude.ai', who: 'ann@example.com' }
  claude.signedIn.resolve()
  while (told.length < 1) await new Promise(setImmediate)
  assert.deepEqual(await row('claude-code'), {
    id: 'claude-code',
    state: 'ready',
    who: 'ann@example.com',
    by: 'yours',
    how: 'claude.ai',
  })
  assert.deepEqual(told, ['accounts'], 'once at the end')
  assert.equal((await ask('POST /settings/helpers/claude-code/eat')).status, 404)
})

test('a helper that the person gets is watched for until it is there', async (t) => {
  t.mock.timers.enable({ apis: ['setInterval'] })
  const { e, path, told } = await start(t)
  let now = 1_800_000_000_000
  e.store.now = () => now
  const opened: string[] = []
  const press = (what: 'get' | 'cancel') =>
    inEngine(e, () => act('opencode', what, async (page) => opened.push(page) > 0))
  const later = async (ms: number) => {
    now += ms
    t.mock.timers.tick(3000)
    for (let turn = 0; turn < 5; turn++) await new Promise(setImmediate)
  }

  await press('get')
  assert.deepEqual(opened, ['https://opencode.ai/docs/'])
  await later(60_000)
  assert.deepEqual(told, [])
  await later(600_000)
  assert.deepEqual(told, ['accounts'], 'it gives up')

  await press('get')
  await press('cancel')
  await press('get')
  writeFileSync(join(path, 'opencode'), '#!/bin/sh\necho 1.2.3\n', { mode: 0o755 })
  while (told.length < 2) await later(3000)
  await later(3000)
  assert.equal(told.length, 2)

  await press('get')
  assert.equal(opened.length, 3, 'no page for what is there')
})
