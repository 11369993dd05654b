import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { fakeClaude } from '../../../../tests/fakes/claude-code/fake-claude.ts'
import { testCode, until } from '../test-code.ts'
import { carryOn } from './carry-on.ts'

const text = (words: string) => ({ kind: 'text' as const, text: words })

test('a session does its work, and is carried on in the helper’s own session', async (t) => {
  const { driver, handed } = fakeHelper([
    { steps: [text('Looked around.\n\nMade it.')] },
    { steps: [text('Once more.')] },
  ])
  const { e, here, start, over, thread, project } = await testCode(t, driver)
  const session = await start('  Say hi  ', { effort: 'high', refs: ['page:1'] })
  const done = await over(session)
  assert.deepEqual(
    {
      state: done.state,
      said: done.said,
      run: e.runs.get(session.run)?.state,
      task: e.tasks.get(session.task)?.summary,
      thing: e.things.get(`code:${session.id}`)?.title,
      folder: handed[0]?.options.folder,
      effort: handed[0]?.options.effort,
    },
    {
      state: 'done',
      said: 'Looked around.\n\nMade it.',
      run: 'worked',
      task: 'Made it.',
      thing: 'Say hi',
      folder: project.folder,
      effort: 'high',
    },
  )

  await here(() => carryOn(session, 'Again', { picks: { mode: 'plan' } }))
  const again = await over(session)
  assert.notEqual(again.run, session.run, 'each time counts on its own day')
  assert.equal(e.runs.get(again.run)?.state, 'worked')
  assert.deepEqual(
    { turns: again.turns, resumed: handed[1]?.resumed, words: handed[1]?.words },
    { turns: 2, resumed: e.sessions.get(session.id)?.helperSession, words: 'Again' },
  )
  assert.equal(handed[1]?.options.mode, 'plan')
  assert.deepEqual(
    thread(session).map(({ kind, exchange, text }) => [kind, exchange, text]),
    [
      ['system', 0, `Claude Code in ${project.folder}.`],
      ['user', 1, 'Say hi'],
      ['assistant', 1, 'Looked around.\n\nMade it.'],
      ['user', 2, 'Again'],
      ['assistant', 2, 'Once more.'],
    ],
  )
})

test('whoever waited for work that a restart cut off hears of its end all the same', async (t) => {
  const { driver } = fakeHelper([{}, {}])
  const { e, here, start, over } = await testCode(t, driver)
  const session = await start('Say hi')
  await over(session)
  const end = { state: 'interrupted', summary: '', secs: 1, head: '' } as const
  const owner = { agent: 'waiter', session: 's1' }
  e.runs.update(session.run, { job: { owner, words: 'Saying hi', end } })
  const woken = new Promise<string>((resolve) => {
    e.background.onWake('waiter', ({ job }) => {
      resolve(job)
      return true
    })
  })
  await here(() => carryOn(session, 'Go on'))
  assert.equal(await woken, (await over(session)).run)
})

test('Claude Code is started, and started again for the next words', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'code-home-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const claude = fakeClaude(home, { plays: [['Hi']] })
  const { e, here, start, over } = await testCode(t, undefined, { home })
  const session = await start('Say hi')
  const done = await over(session)
  assert.deepEqual(
    { state: done.state, said: done.said, pid: done.pid, task: e.tasks.get(session.task)?.summary },
    { state: 'done', said: 'Hi', pid: undefined, task: 'Hi' },
  )
  await here(() => carryOn(session, 'Again'))
  await over(session)
  const [first, second] = claude.starts().filter(({ args }) => args[0] === '-p')
  const args =
    '-p --input-format stream-json --output-format stream-json --verbose --replay-user-messages --setting-sources user --model claude-sonnet-5-5 --permission-mode acceptEdits --permission-prompt-tool stdio'
  const id = e.sessions.get(session.id)?.helperSession
  assert.deepEqual(
    { first: first?.args.join(' '), second: second?.args.join(' ') },
    { first: `${args} --strict-mcp-config`, second: `${args} --resume ${id} --strict-mcp-config` },
  )
})

test('a session ends once the disk has room for its end', async (t) => {
  const { driver } = fakeHelper([{ steps: [text('Made it.'.repeat(10_000)), () => fill()] }])
  const { e, start, current } = await testCode(t, driver)
  const { data } = e.store.db
  const fill = () => {
    const pages = data.prepare('pragma page_count').get()
    data.exec(`pragma max_page_count = ${pages?.page_count}`)
  }
  const refused = new Promise<void>((resolve) => {
    const { after } = e
    e.after = (ms, what, work) => {
      if (what.startsWith('code: ending')) resolve()
      return after(Math.min(ms, 10), what, work)
    }
  })
  const session = await start('Make it')
  await refused
  assert.equal(current(session)?.state, 'working')
  data.exec('pragma max_page_count = 1000000')
  await until(() => current(session)?.state === 'done')
  const { run, task } = session
  assert.deepEqual([e.runs.get(run)?.state, e.tasks.get(task)?.state], ['worked', 'done'])
})
