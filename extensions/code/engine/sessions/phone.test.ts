import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode, until } from '../test-code.ts'
import { carryOn } from './carry-on.ts'
import { sayTo } from './say-to.ts'

const PHONE = { id: 'p1', name: 'Phone' }

test('a phone’s words change nothing here, until the computer takes the session back', async (t) => {
  const gate = Promise.withResolvers<void>()
  const { driver, handed } = fakeHelper([
    { steps: [() => gate.promise] },
    { steps: [() => until(() => handed[1]?.said.length === 1)] },
    { steps: [] },
  ])
  const { here, start, over, thread } = await testCode(t, driver)
  const session = await start('Paint it')
  await until(() => handed.length === 1)
  await assert.rejects(
    here(() => sayTo(session, 'In blue', { web: PHONE })),
    {
      status: 400,
      line: 'It is at work on your computer with leave to change things there: say this on your computer, or once it has finished.',
    },
  )
  gate.resolve()
  await over(session)

  const fromPhone = { web: PHONE, picks: { mode: 'full', confirm: true } }
  await here(() => carryOn(session, 'In blue', fromPhone))
  await until(() => handed.length === 2)
  await here(() => sayTo(session, 'Dark blue', { web: PHONE }))
  await over(session)
  await here(() => carryOn(session, 'Do it', { web: null }))
  const { web } = await over(session)
  assert.deepEqual(
    { modes: handed.map(({ options }) => options.mode), web },
    { modes: ['edit', 'plan', 'edit'], web: undefined },
  )
  const line = `Words from Phone: it reads and talks in Plan, and changes nothing here until you carry it on from your computer.`
  assert.equal(thread(session).filter(({ text }) => text === line).length, 1)
})
