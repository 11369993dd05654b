import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { detectAll } from '../assistants/detection.ts'
import type { CodeProject, GivenPicks } from '../types.ts'
import { forgetPicks, picksFor, projectPicks, remember } from './picks.ts'
import { onOf } from './place.ts'

/** A helper with the model "fake", which takes two levels of effort. */
async function started(t: TestContext) {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'code-picks-')))
  t.after(() => rmSync(folder, { recursive: true }))
  const { driver } = fakeHelper([])
  const takes = { ...(await driver.takes()), known: true, efforts: ['low', 'high'] }
  const drivers = { 'claude-code': { ...driver, takes: async () => takes } }
  const { e } = await testApp(t, join(import.meta.dirname, '../..'), { drivers })
  await inEngine(e, detectAll)
  const project = { id: 'shop', folder } as CodeProject
  return {
    folder,
    pick: (picks: GivenPicks) => inEngine(e, () => remember(project, 'claude-code', picks)),
    picks: () => inEngine(e, () => projectPicks(project)),
    forClaude: () => inEngine(e, () => picksFor(project, 'claude-code')),
    forget: () => inEngine(e, () => forgetPicks('shop')),
  }
}

test('what is picked is kept for the project until it is forgotten', async (t) => {
  const { folder, pick, picks, forClaude, forget } = await started(t)
  const more = join(folder, 'more')
  mkdirSync(more)
  const before = picks()
  pick({ effort: 'high', mode: 'plan', dirs: [more, ' ', `${more}/`], place: 'cloud' })
  pick({ model: 'fake' })
  assert.deepEqual(forClaude(), {
    model: 'fake',
    effort: 'high',
    mode: 'plan',
    dirs: [more],
    place: 'cloud',
  })
  pick({ effort: null, dirs: [] })
  assert.deepEqual(forClaude(), { model: 'fake', mode: 'plan', dirs: [], place: 'cloud' })
  forget()
  assert.deepEqual(picks(), before)
})

test('Full is taken once in a project, by the person’s own press', async (t) => {
  const { pick, picks } = await started(t)
  const refusal = { status: 409, fix: 'Press Use Full to take it in this project.' }
  assert.throws(() => pick({ mode: 'full' }), refusal)
  assert.equal(pick({ mode: 'full', confirm: true }).mode, 'full')
  pick({ mode: 'edit' })
  pick({ mode: 'full' })
  assert.deepEqual({ mode: picks().mode, full: picks().full }, { mode: 'full', full: true })
})

test('a pick that is refused keeps the others away too', async (t) => {
  const { folder, pick, picks } = await started(t)
  const before = picks()
  for (const [given, line] of [
    [{ model: 'other' }, 'other isn’t one of this helper’s models. It runs Fake.'],
    [{ effort: 'max' }, 'This helper’s effort is low or high.'],
    [{ mode: 'yolo' }, 'Mode is Plan, Edit or Full.'],
    [{ dirs: [folder] }, /^That is the project’s own folder/],
    [{ place: 'phone' }, 'Where it runs is Here or Claude’s cloud.'],
  ] as [GivenPicks, string | RegExp][]) {
    assert.throws(() => pick({ mode: 'plan', place: 'cloud', ...given }), { status: 400, line })
  }
  assert.deepEqual(picks(), before)
})

test('where a session runs, in a caller’s words', () => {
  const words = ['', ' This Mac', 'my laptop ', 'Claude’s cloud', 'my phone']
  assert.deepEqual(words.map(onOf), ['here', 'here', 'here', 'cloud', undefined])
})
