import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { testApp } from '#packages/engine/test-app.ts'
import { testFolder } from '../test-folder.ts'
import type { MineView } from '../types/mine.ts'
import { workerAsked } from './worker-asked.ts'

const PNG = 'not much of a picture'

function notes(answer: number) {
  return {
    'extension.ts': `export const extension = { id: 'notes', name: 'Notes', what: 'Keeps notes' }`,
    'functions/list_notes.ts': `export const fn = { name: 'notes.list_notes', tier: 'read',
      says: 'List ${answer}', effect: ['reads'], run: () => ${answer} }`,
    'engine/index.ts': `export const engine = { routes: { 'GET /all': () => [${answer}] } }`,
  }
}

async function start(t: TestContext, home: string) {
  const app = await testApp(t, join(import.meta.dirname, '../..'), { home })
  app.e.start()
  return app
}

function write(folder: string, files: Record<string, string>) {
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), text)
  }
}

test('a folder that is added through the door answers as it was saved last', async (t) => {
  const { ask } = await start(t, testFolder(t, {}))
  const { body } = await ask('POST /apps/mine/add', { path: '/no/such' })
  assert.deepEqual(
    { line: body.line, detail: body.detail },
    { line: 'There is no place at /no/such.', detail: 'Pick the place you write it in.' },
  )

  const folder = testFolder(t, notes(1))
  const added = await ask<MineView>('POST /apps/mine/add', { path: folder })
  assert.deepEqual([added.status, added.body.id, added.body.running], [200, 'notes', 'on'])
  const answer = async () => (await ask<unknown>('GET /mine/notes/all')).body
  assert.deepEqual(await answer(), [1])

  const since = performance.now()
  write(folder, notes(2))
  while (JSON.stringify(await answer()) !== '[2]') {
    assert.ok(performance.now() - since < 5_000, 'it never answered anew')
    await setTimeout(10)
  }
  t.diagnostic(`a save answered after ${Math.round(performance.now() - since)} ms`)

  const press = (how: string, sent = {}) => ask<MineView>(`POST /apps/mine/notes/${how}`, sent)
  assert.equal((await press('off')).body.running, 'off')
  assert.equal((await press('on')).body.running, 'on')
  const refused = await ask('POST /apps/mine/notes/rename', { to: 'kit' })
  assert.deepEqual(
    [refused.status, refused.body.line],
    [400, '“kit” is one of The Tessary’s own: pick another.'],
  )
  assert.equal((await press('rename', { to: 'memos' })).body.id, 'memos')
  assert.deepEqual((await ask<unknown>('GET /apps/page/memos')).body, null)
  assert.deepEqual((await ask<unknown>('POST /apps/mine/remove', { id: 'memos' })).body, [])
  assert.equal((await ask('GET /apps/mine/memos')).status, 404)
})

test('only a made one has pictures', async (t) => {
  const home = testFolder(t, { 'mine/tea/.shots/2.png': PNG })
  const { ask } = await start(t, home)
  const hand = testFolder(t, { '.shots/2.png': PNG })
  const { body } = await ask<MineView>('POST /apps/mine/add', { path: hand })
  for (const [id, n, status] of [
    ['tea', '2', 200],
    ['tea', '3', 404],
    [body.id, '2', 404],
    ['nobody', '2', 404],
  ] as const) {
    assert.equal((await ask(`GET /apps/mine/${id}/shots/${n}.png`)).status, status, `${id} ${n}`)
  }
})

for (const [body, by] of [
  [{}, undefined],
  [{ effort: 'high' }, { effort: 'high' }],
  [
    { model: 'claude-code/fable', effort: 'high' },
    { helper: 'claude-code', model: 'fable' },
  ],
  [
    { model: '@openrouter/a/b', effort: 'high' },
    { helper: 'builtin', model: '@openrouter/a/b', effort: 'high' },
  ],
  [
    { by: { helper: ' codex ', model: 7 }, effort: 'low' },
    { helper: 'codex', effort: 'low' },
  ],
  [{ by: { helper: ' ', effort: 'most' } }, undefined],
] as const) {
  test(`the worker asked for by ${JSON.stringify(body)}`, () => {
    assert.deepEqual(workerAsked(body, ['claude-code', 'codex']), by)
  })
}
