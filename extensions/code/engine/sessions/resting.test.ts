import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { fakeClaude } from '../../../../tests/fakes/claude-code/fake-claude.ts'
import { removeProject } from '../projects/remove-project.ts'
import { testCode, until } from '../test-code.ts'
import { rowOf } from '../view/session-row.ts'
import { sessionOut } from '../view/session-view.ts'
import { carryOn } from './carry-on.ts'
import { live, staying } from './live.ts'
import { recover } from './recover.ts'
import { removeSession } from './remove-session.ts'
import { stopAll, stopSession } from './stop-session.ts'

const SERVER = { background: 'Start the dev server', command: 'sleep 60' }

async function withServer(t: TestContext, ...more: object[]) {
  const home = mkdtempSync(join(tmpdir(), 'code-home-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const plays = [[SERVER, ...more, 'It runs.'], ['Blue.']] as never
  const claude = fakeClaude(home, { plays })
  const app = await testCode(t, undefined, { home })
  const session = await app.start('Start it')
  return { ...app, claude, session, done: await app.over(session) }
}

const runs = (pid = 0) => {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

test('a command runs on after the turn, and the same helper goes on with more words', async (t) => {
  const { here, over, current, session, done, claude } = await withServer(t)
  const { state, said, background, pid } = done
  assert.deepEqual(
    { state, said, background },
    { state: 'done', said: 'It runs.', background: [SERVER.background] },
  )
  assert.ok(runs(pid))
  const views = here(() => [rowOf(done).background, sessionOut(done).background])
  assert.deepEqual(views, [background, background])

  await here(() => carryOn(session, 'In blue'))
  const again = await over(session)
  assert.deepEqual([again.said, again.pid, again.unread], ['Blue.', pid, undefined])
  assert.equal(claude.starts().filter(({ args }) => args[0] === '-p').length, 1)

  await here(() => stopSession(session))
  const stopped = current(session)
  assert.deepEqual(
    [stopped?.state, stopped?.background, stopped?.pid],
    ['done', undefined, undefined],
  )
  assert.equal(runs(pid), false)
})

test('what the helper says once a command has ended is a turn of its own', async (t) => {
  const command = 'until [ -e built ]; do sleep 0.02; done'
  const build = { background: 'Build it', command, says: 'It is built.' }
  const { project, current, over, session, done, thread } = await withServer(t, build)
  assert.deepEqual(done.background, [SERVER.background, build.background])
  writeFileSync(join(project.folder, 'built'), '')
  await until(() => current(session)?.turns === 2)
  const { said, background, state } = await over(session)
  assert.deepEqual(
    { said, background, state },
    { said: 'It is built.', background: [SERVER.background], state: 'done' },
  )
  assert.deepEqual(thread(session).at(-1)?.exchange, 2)
})

test('words from a phone don’t reach a helper that may change things', async (t) => {
  const { here, over, session, claude } = await withServer(t)
  claude.play({ plays: [['A server.']] })
  await here(() => carryOn(session, 'What is it?', { web: { id: 'p1', name: 'Phone' } }))
  const { background } = await over(session)
  const args = claude.starts().at(-1)?.args ?? []
  assert.equal(args[args.indexOf('--permission-mode') + 1], 'plan')
  assert.equal(background, undefined)
})

for (const [what, end] of [
  ['its session goes', ({ id }) => removeSession(id)],
  ['its project goes', ({ project }) => removeProject(project)],
  ['Code stops', () => stopAll()],
  [
    'an engine that crashed starts again',
    () => {
      live().clear()
      staying().clear()
      return recover()
    },
  ],
] as [string, (session: { id: string; project: string }) => unknown][]) {
  test(`what runs on ends when ${what}`, async (t) => {
    const { here, session, done, current } = await withServer(t)
    await here(() => end(session))
    await until(() => !runs(done.pid))
    assert.equal(current(session)?.background, undefined)
  })
}
