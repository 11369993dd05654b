import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { test } from 'node:test'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode, until } from '../test-code.ts'
import { carryOn } from './carry-on.ts'
import { live } from './live.ts'
import { recover } from './recover.ts'
import { put, recOf } from './rows.ts'

test('a start ends what the last engine left at work, its helper too', async (t) => {
  const { driver, handed } = fakeHelper([{ steps: [() => new Promise(() => {})] }])
  const { e, here, start, current, thread } = await testCode(t, driver)
  const session = await start('Paint it')
  await until(() => handed.length === 1)
  const words = ['claude', '--output-format', 'stream-json', '--permission-prompt-tool', 'stdio']
  const helper = spawn('sh', ['-c', 'read line', ...words])
  const ended = once(helper, 'exit')
  t.after(() => helper.kill('SIGKILL'))

  // As it stands after a crash: the row at work, and nothing of it in memory.
  await here(async () => {
    live().clear()
    put({ ...recOf(session.id), pid: helper.pid })
    e.tasks.say(session.task, 'Too late')
    await recover()
  })
  assert.equal((await ended)[1], 'SIGTERM')
  const { state, pid } = current(session) ?? {}
  assert.deepEqual({ state, pid }, { state: 'stopped', pid: undefined })
  assert.equal(thread(session).at(-1)?.text, 'The Tessary closed while it worked.')
})

test('words that a crash kept from the helper begin the next turn, older ones too', async (t) => {
  const turns = [
    {},
    { end: { ok: false, unheard: true as const } },
    { steps: [() => new Promise(() => {})] },
    {},
  ]
  const { driver, handed } = fakeHelper(turns, 'codex')
  const { here, start, over } = await testCode(t, driver)
  const session = await start('Say hi')
  await over(session)
  await here(() => carryOn(session, 'Paint it'))
  await over(session)
  await here(() => carryOn(session, 'Try again'))
  await until(() => handed.length === 3)
  await here(async () => {
    live().clear()
    await recover()
    await carryOn(session, 'Go on')
  })
  await until(() => handed.length === 4)
  assert.equal(handed[3]?.words, 'Paint it\n\nTry again\n\nGo on')
})
