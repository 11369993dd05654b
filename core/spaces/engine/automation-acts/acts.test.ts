import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type Caller, cardOrThrow } from '#packages/contracts'
import { findRecord } from '../automations/records.ts'
import { startSpaces } from '../automations/test-automations.ts'
import { automationsOf } from '../automations/view.ts'
import { keepBy } from '../set-up/picks.ts'

const PERSON: Caller = { origin: 'button', user: true }
const CHAT: Caller = { origin: 'chat', agent: 'chat' }
const PROGRAM = "const who = param('who', { description: 'Whose' })\nkeep(who, { title: 'Tea' })\n"

async function startActing(t: Parameters<typeof startSpaces>[0]) {
  const app = await startSpaces(t)
  const { automate, e, space } = app
  const name = automate(PROGRAM, { approved: false })
  return {
    ...app,
    name,
    act: (caller: Caller, action: string, more = {}) =>
      e.dispatch('spaces.automation', { space, name, action, ...more }, caller).catch(cardOrThrow),
  }
}

test('approving, putting back, running and saving take the person’s own press', async (t) => {
  const { act } = await startActing(t)
  for (const [action, more] of [
    ['approve', {}],
    ['put-back', {}],
    ['run', {}],
    ['save', { files: { 'program.js': 'keep(1)' } }],
    ['when', { trigger: { every: '1h' } }],
  ] as const) {
    for (const caller of [CHAT, { ...PERSON, agent: 'chat' }, { origin: 'button' as const }]) {
      const { state, error } = await act(caller, action, more)
      assert.equal(state, 'failed', action)
      assert.match(error?.line ?? '', /^Only you/)
    }
  }
  const { summary } = await act(PERSON, 'approve')
  assert.equal(summary, 'Approved “Tea”: revision 1 runs when you run it')
  const changed = await act(PERSON, 'when', { trigger: { every: '1h' } })
  assert.equal(changed.summary, 'Changed “Tea”. Not approved until you approve it.')
  await act(PERSON, 'when', { trigger: { webhook: true } })
  const again = await act(PERSON, 'approve')
  assert.equal(again.summary, 'Approved “Tea”: revision 2 runs when you run it')
})

test('an agent’s values for an approved automation, and its start, wait for the person', async (t) => {
  const { act, e, within, space, name } = await startActing(t)
  const values = () => within(() => findRecord(space, name).values)
  await act(CHAT, 'values', { values: { who: 'Ann' } })
  assert.deepEqual(values(), { who: 'Ann' })
  await act(PERSON, 'when', { trigger: { every: '1h' } })
  await act(PERSON, 'approve')
  await act(CHAT, 'pause')

  async function asked(action: string, more: object, answer: string) {
    const call = act(CHAT, action, more)
    while (e.asks.waiting().length === 0) await new Promise(setImmediate)
    const [ask] = e.asks.waiting()
    assert.ok(ask)
    e.asks.answer(ask.id, answer)
    return { facts: ask.facts, state: (await call).state }
  }
  assert.deepEqual(await asked('values', { values: { who: 'Eve' } }, 'no'), {
    facts: [{ label: 'who', value: 'Eve' }],
    state: 'failed',
  })
  assert.equal((await asked('resume', {}, 'no')).state, 'failed')
  const [paused] = within(() => automationsOf(space))
  assert.deepEqual([values(), paused?.state], [{ who: 'Ann' }, 'Paused · revision 1'])

  assert.equal((await asked('resume', {}, 'yes')).state, 'done')
  await act(PERSON, 'values', { values: { who: 'Bob' } })
  const [on] = within(() => automationsOf(space))
  assert.deepEqual([values(), on?.on], [{ who: 'Bob' }, true])
})

test('its runs are told in words, step by step when one is named', async (t) => {
  const { act, e } = await startActing(t)
  assert.equal((await act(CHAT, 'runs')).summary, '“Tea” hasn’t run yet')
  await act(PERSON, 'values', { values: { who: 'Ann' } })
  const { data } = await act(PERSON, 'run')
  const { run } = data as { run: string }
  while (e.runs.get(run)?.state === 'working') await new Promise(setImmediate)
  const one = await act(CHAT, 'runs', { run })
  assert.match(one.summary, /^“Tea”, at .*, worked/)
  assert.equal(one.open, `#/logs/run/${run}`)
  assert.match((await act(CHAT, 'runs')).summary, /^“Tea”: its last run; the newest at /)
})

test('a change names the composer’s pick that can’t run now', async (t) => {
  const { act, within, space, name } = await startActing(t)
  within(() => keepBy(findRecord(space, name).id, { model: 'no/such-model' }))
  const { error } = await act(CHAT, 'change', { want: 'Make it green' })
  assert.match(error?.line ?? '', /^This automation’s pick, no\/such-model, can’t run now\. /)
  assert.match(error?.fix ?? '', /Or pick another in its composer\.$/)
})
