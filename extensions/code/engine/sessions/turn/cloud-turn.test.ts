import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { CloudAnswer, HelperDriver } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode, until } from '../../test-code.ts'
import { carryOn, pullHere } from '../carry-on.ts'
import { stopSession } from '../stop-session.ts'

const URL = 'https://claude.example/code/session_1'
const THERE: CloudAnswer = { ok: true, id: 'session_1', url: URL, notes: ['On a branch.'] }

/** A helper whose cloud answers in turn, and keeps what it was told. */
function cloudHelper(answers: (CloudAnswer | Promise<CloudAnswer>)[]) {
  const { driver, handed } = fakeHelper([{ steps: [{ kind: 'text', text: 'Here.' }] }])
  const told: { words: string; id?: string }[] = []
  const answer = async ({ words, id }: { words: string; id?: string }) => {
    told.push({ words, id })
    return (await answers.shift()) ?? { ok: false as const, text: 'No answer is left.' }
  }
  const cloud: HelperDriver = {
    ...driver,
    cloudStart: answer,
    cloudSend: answer,
    cloudPull: ({ cloud: id, ...options }) => driver.resumeLater({ ...options, id }),
  }
  return { driver: cloud, handed, told }
}

test('a session goes to Claude’s cloud, is spoken to there and brought here', async (t) => {
  const { driver, handed, told } = cloudHelper([{ ok: false, text: 'No network.' }, THERE, THERE])
  const { here, start, over, thread } = await testCode(t, driver)
  const session = await start('Paint it', { picks: { place: 'cloud' } })
  assert.deepEqual((await over(session)).error, { line: 'No network.' })
  await here(() => carryOn(session, 'Try again'))
  const there = await over(session)
  assert.deepEqual(
    { state: there.state, cloud: there.cloud, place: there.place },
    { state: 'done', cloud: { id: 'session_1', url: URL }, place: 'cloud' },
  )
  await here(() => carryOn(session, 'In blue'))
  await over(session)
  assert.deepEqual(told, [
    { words: 'Paint it', id: undefined },
    { words: 'Paint it\n\nTry again', id: undefined },
    { words: 'In blue', id: 'session_1' },
  ])

  const phone = { id: 'p1', name: 'Phone' }
  await assert.rejects(
    here(() => carryOn(session, 'Go', { web: phone })),
    { status: 400 },
  )
  here(() => pullHere(session))
  await here(() => carryOn(session, 'Show me'))
  const pulled = await over(session)
  assert.deepEqual(
    { place: pulled.place, pull: pulled.pull, said: pulled.said, resumed: handed[0]?.resumed },
    { place: undefined, pull: undefined, said: 'Here.', resumed: 'session_1' },
  )
  assert.equal(thread(session).filter(({ text }) => text === 'On a branch.').length, 2)
})

test('what stays on this computer, and what the cloud can’t have', async (t) => {
  const { driver, handed, told } = cloudHelper([])
  const { e, start, over } = await testCode(t, driver)
  const picks = { place: 'cloud' }
  const files = [import.meta.filename]
  await assert.rejects(
    start('Paint it', { picks, files }),
    /^TessaryError: Claude’s cloud can’t read/,
  )
  assert.deepEqual([e.sessions.recent('code'), e.tasks.open()], [[], []])
  const look = await start('Look', { picks, look: true, files })
  await over(look)
  assert.deepEqual(
    { place: look.place, mode: handed[0]?.options.mode, allow: handed[0]?.options.allow, told },
    { place: undefined, mode: 'plan', allow: ['Read(//**)'], told: [] },
  )
})

test('a stop ends the call to the cloud, but not what is there already', async (t) => {
  const answer = Promise.withResolvers<CloudAnswer>()
  const { driver, told } = cloudHelper([answer.promise, THERE])
  const { here, start, over } = await testCode(t, driver)
  const session = await start('Paint it', { picks: { place: 'cloud' } })
  await until(() => told.length === 1)
  await here(() => stopSession(session))
  answer.resolve(THERE)
  const { state, cloud } = await over(session)
  assert.deepEqual({ state, id: cloud?.id }, { state: 'stopped', id: 'session_1' })
  await here(() => carryOn(session, 'In blue'))
  await over(session)
  assert.deepEqual(told[1], { words: 'In blue', id: 'session_1' })
})
