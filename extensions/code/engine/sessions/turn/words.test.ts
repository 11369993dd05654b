import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode, until } from '../../test-code.ts'
import { carryOn } from '../carry-on.ts'
import { sayTo } from '../say-to.ts'
import { stopSession } from '../stop-session.ts'

const text = (words: string) => ({ kind: 'text' as const, text: words })

test('words said while it works are read after the step it is on', async (t) => {
  const gate = Promise.withResolvers<void>()
  const { driver, handed } = fakeHelper([
    { steps: [text('Hm.'), () => gate.promise, text('Yes.')] },
  ])
  const { e, here, start, over, current, thread } = await testCode(t, driver)
  const session = await start('Paint it')
  await until(() => current(session)?.said ?? thread(session).some(({ text }) => text === 'Hm.'))
  await here(() => sayTo(session, 'in blue'))
  e.tasks.say(session.task, 'and red')
  await until(() => handed[0]?.said.length === 2)
  assert.equal(current(session)?.unread?.length, 2)
  gate.resolve()
  const done = await over(session)
  const steers = thread(session).flatMap((entry) => (entry.kind === 'user' ? [entry.steer] : []))
  assert.deepEqual(
    { unread: done.unread, steps: steers.map((steer) => steer?.step) },
    { unread: [], steps: [undefined, 0, 0] },
  )
})

test('a helper that never began is told everything the next time', async (t) => {
  const fake = fakeHelper([{ steps: [text('Hi')] }])
  let broken = true
  const driver: typeof fake.driver = {
    ...fake.driver,
    start(options) {
      if (broken) throw new Error('no room')
      return fake.driver.start(options)
    },
  }
  const { here, start, over } = await testCode(t, driver)
  const session = await start('Paint it')
  const failed = await over(session)
  assert.deepEqual(failed.error, {
    line: 'Claude Code stopped before it finished.',
    detail: 'Error: no room',
  })
  broken = false
  await here(() => carryOn(session, 'Try again'))
  await over(session)
  assert.equal(fake.handed[0]?.words, 'Paint it\n\nTry again')
})

for (const [what, unheard, words] of [
  ['never read begin the next one, with their files', true, 'Paint it\n\nTry again'],
  ['read aren’t told again, though it failed', undefined, 'Try again'],
] as const) {
  test(`words that a turn ${what}`, async (t) => {
    const { driver, handed } = fakeHelper([
      { steps: [text('Hi')] },
      { end: { ok: false, detail: 'overloaded', unheard } },
      { steps: [text('Now.')] },
    ])
    const { here, start, over, current } = await testCode(t, driver)
    const session = await start('Say hi')
    await over(session)
    await here(() => carryOn(session, 'Paint it', { files: [import.meta.filename] }))
    assert.equal((await over(session)).state, 'failed')
    await here(() => carryOn(session, 'Try again'))
    await over(session)
    assert.deepEqual(
      { words: handed[2]?.words, files: handed[2]?.files, unread: current(session)?.unread },
      { words, files: unheard ? [import.meta.filename] : [], unread: undefined },
    )
  })
}

test('two who carry an ended session on at once reach the same turn', async (t) => {
  const { driver, handed } = fakeHelper([{ steps: [] }, { steps: [] }])
  const { here, start, over } = await testCode(t, driver)
  const session = await start('Say hi')
  await over(session)
  await here(() => Promise.all([carryOn(session, 'One'), carryOn(session, 'Two')]))
  const { turns } = await over(session)
  assert.deepEqual({ turns, words: handed[1]?.words }, { turns: 2, words: 'One\n\nTwo' })
})

test('words said to the task as a turn ends begin the next', async (t) => {
  const { driver, handed } = fakeHelper([{ steps: [] }, { steps: [] }])
  const { e, start, over } = await testCode(t, driver)
  const session = await start('Say hi')
  const stop = e.runs.onEnded(() => {
    stop()
    e.tasks.say(session.task, 'And this')
  })
  await until(() => handed.length === 2)
  assert.equal((await over(session)).turns, 2)
  assert.equal(handed[1]?.words, 'And this')
})

test('a stop before the helper is started starts nothing', async (t) => {
  const { driver, handed } = fakeHelper([])
  const { e, here, start, over } = await testCode(t, driver)
  const queued = await start('Say hi')
  await here(() => stopSession(queued))
  assert.equal((await over(queued)).state, 'stopped')

  const session = await start('Say hi')
  const takes = Promise.withResolvers<never>()
  const opened = new Promise<void>((resolve) => {
    driver.takes = () => {
      resolve()
      return takes.promise
    }
  })
  await opened
  e.runs.stop(session.run)
  takes.reject(new Error('too late'))
  const stopped = await over(session)
  assert.deepEqual(
    { state: stopped.state, task: e.tasks.get(session.task)?.summary, started: handed.length },
    { state: 'stopped', task: 'Stopped.', started: 0 },
  )
})
