import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { scratchHome } from '../../../../tests/scratch-home.ts'
import { inbox } from '../bound.ts'
import { gate } from './records/gate.ts'
import { findRecord, folderOf } from './records/records.ts'
import { automationRows } from './rows.ts'
import { turnOn } from './switch.ts'
import { startAutomating, until } from './test-automations.ts'

const RINGS = `when({ event: 'whatsapp.message' })
const waited = call('slack.wait', { text: input.item.text })
notify(input.item.text).after(await waited)`

const INPUT = { input: z.object({ text: z.string() }) }

/** An engine on this home; `held` texts keep their runs waiting. */
async function startAgain(t: Parameters<typeof startAutomating>[0], home: string, held = '') {
  const app = await startAutomating(t, { home })
  const { promise, resolve: release } = Promise.withResolvers<object>()
  t.after(() => release({}))
  app.add('slack.wait', ({ text }) => (text === held ? promise : {}), INPUT)
  return { ...app, rung: () => app.inbox.notifications.all().map(({ line }) => line) }
}

/** One after the other from this time on. */
function inTurn(from: number, ...texts: string[]) {
  return texts.map((text, index) => ({ text, at: from + index }))
}

test('what still waited when the engine ended has its turn at the next start', async (t) => {
  const home = scratchHome()
  const first = await startAgain(t, home, 'two')
  first.arrive({ text: 'from before' })
  const id = await first.automate(RINGS)
  const messages = first.arrive(...inTurn(first.e.store.now(), 'one', 'two', 'three'))
  await until(() => first.e.runs.open().length > 0 && first.rung().length > 0)
  first.e.close()

  const second = await startAgain(t, home)
  await second.e.jobs.tick()
  await second.acted(messages[2] ?? '', id)
  assert.deepEqual(second.rung().toSorted(), ['one', 'three'], 'what was cut off isn’t done again')
  const [row] = second.within(automationRows)
  const line = 'It was cut off on Ann’s message in #web, and isn’t done again.'
  assert.deepEqual(
    { amber: row?.amber, last: row?.last?.state, line: row?.cutOff?.line },
    { amber: true, last: 'done', line },
  )
  await second.ask(`GET /inbox/automations/${id}`)
  assert.equal(second.within(automationRows)[0]?.amber, false)
  second.e.close()

  const third = await startAgain(t, home)
  await third.e.jobs.tick()
  assert.equal(third.within(automationRows)[0]?.amber, false)
})

test('a pass through what was here goes on at the next start, and rings nobody', async (t) => {
  const home = scratchHome()
  const first = await startAgain(t, home, 'old two')
  const old = first.arrive(...inTurn(1_000, 'old one', 'old two', 'old three'))
  const id = await first.automate(RINGS, { on: false })
  first.within(() => gate().approve(findRecord(id)))
  await first.within(() => turnOn(id, { backlog: true }))
  await until(() => first.within(automationRows)[0]?.backlog?.done === 1)
  const [fresh = ''] = first.arrive({ text: 'new' })
  first.e.close()

  const second = await startAgain(t, home)
  await second.e.jobs.tick()
  await second.acted(old[2] ?? '', id)
  await second.acted(fresh, id)
  assert.deepEqual(second.rung(), ['new'])
})

test('what another program writes into its record turns nothing on and changes no value', async (t) => {
  const home = scratchHome()
  const first = await startAgain(t, home)
  const id = await first.automate(`when({ event: 'whatsapp.message' })
const to = param('to', { description: 'Who' })
notify(to)`)
  const file = first.within(() => {
    gate().setValues(findRecord(id), { to: 'Ann' })
    gate().setPaused(findRecord(id), true)
    const folder = folderOf(findRecord(id))
    const record = folder.readJson('automation.json') as object
    const forged = { ...record, paused: false, values: { to: 'Mallory' }, since: 0, trigger: null }
    folder.writeJson('automation.json', forged)
    return { ...findRecord(id) }
  })
  assert.deepEqual([file.paused, file.values], [true, { to: 'Ann' }])

  // Of an approval from before this was kept, the file counts once.
  first.within(() => {
    const { state } = inbox()
    const { revision, hash } = state.get<{ revision?: number; hash?: string }>(
      `automation-approved:${id}`,
      {},
    )
    state.set(`automation-approved:${id}`, { revision, hash })
    assert.deepEqual(findRecord(id).values, { to: 'Mallory' })
    folderOf(findRecord(id)).writeJson('automation.json', { id, name: 'other', values: {} })
    assert.deepEqual(findRecord(id).values, { to: 'Mallory' })
    assert.equal(gate().look(findRecord(id)).gate, 'approved')
  })
})
