import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ProgramTrigger } from '#packages/programs'
import { compile } from '#packages/workflow'
import { approve, saveByPerson, setTrigger, setValues } from './by-person.ts'
import { findRecord } from './records.ts'
import { startSpaces } from './test-automations.ts'
import { checkTrigger, triggerWords } from './trigger.ts'
import { automationsOf } from './view.ts'
import { withTrigger } from './with-trigger.ts'

const HEADS: [program: string, trigger: ProgramTrigger | null, changed: string][] = [
  [
    "// Tea\n// $&\nwhen({ every: '1h' });\nkeep('Tea')",
    { source: ["web.feed:https://a.example/$&?it's", 'files'], every: '2h' },
    "// Tea\n// $&\nwhen({ source: ['web.feed:https://a.example/$&?it\\'s', 'files'], every: '2h' });\nkeep('Tea')",
  ],
  ["const t = when({ every: '1h' });\nt", { every: '2h' }, "const t = when({ every: '2h' });\nt"],
  ["when({ source: 'files' })\nkeep('Tea')", null, "keep('Tea')"],
  [
    "/* Tea */\nconst { items } = when({ source: 'files' })\nkeep(items)",
    { every: '1h' },
    "/* Tea */\nconst { items } = when({ every: '1h' })\nkeep(items)",
  ],
  [
    "const { items, by } = when({ source: 'files' })\nkeep(items)",
    null,
    'const items = input.items\nkeep(items)',
  ],
  [
    "const started = when({ source: 'files' })\nkeep((await started).items)",
    null,
    'keep((input).items)',
  ],
  ["keep('Tea')", { every: '1h' }, "when({ every: '1h' });\nkeep('Tea')"],
  ["keep('Tea')", null, "keep('Tea')"],
]
for (const [program, trigger, changed] of HEADS) {
  test(`${JSON.stringify(trigger)} at the head of ${JSON.stringify(program)}`, () => {
    assert.equal(withTrigger(program, trigger), changed)
    if (!trigger) assert.equal(compile(changed, {}, { out: 'optional' }).ok, true)
  })
}

test('what starts it, in words; what can’t be armed is refused', async (t) => {
  const { within, space } = await startSpaces(t)
  for (const [trigger, words] of [
    [null, 'By hand'],
    [{ webhook: true as const }, 'A webhook (not here yet)'],
    [
      { source: 'files', every: '1d 08:00' },
      'When a file is dropped in Garden or every day at 08:00',
    ],
    [{ source: 'gmail.label:Tea' }, 'When a new mail comes in Tea'],
  ] as const) {
    assert.equal(
      within(() => triggerWords(space, trigger)),
      words,
    )
  }
  assert.throws(() => checkTrigger({ every: 'soon' }), { status: 400 })
  assert.throws(() => checkTrigger({ source: 'gmail.label:' }), { status: 400 })
})

test('a start is written as the language takes it, or refused before anything is written', async (t) => {
  const { automate, within, space } = await startSpaces(t)
  const name = automate("when({ every: '1h' });\nkeep('Tea', { title: 'Tea' })")
  const startOn = (trigger: ProgramTrigger) => within(() => setTrigger(space, name, trigger))
  for (const trigger of [
    { source: ['files', 'web.feed:https://a.example/feed'] },
    { every: '1w' },
    { every: '90 min' },
    { every: 'Weekday 7:30' },
  ]) {
    startOn(trigger)
    within(() => approve(space, name))
    const [view] = within(() => automationsOf(space))
    assert.deepEqual({ trigger, on: view?.on }, { trigger, on: true })
  }
  const before = within(() => findRecord(space, name)).seen
  assert.throws(() => startOn({ source: 'github.repo:acme' }), {
    status: 400,
    line: /^A repository is written owner\/repo/,
  })
  assert.equal(within(() => findRecord(space, name)).seen, before)
})

test('another start waits for the person’s approval, and shows beside the approved one', async (t) => {
  const { automate, within, space } = await startSpaces(t)
  const name = automate("when({ every: '1h' });\nkeep('Tea', { title: 'Tea' })")
  const [view] = within(() => automationsOf(space))
  assert.partialDeepStrictEqual(view, {
    state: 'Approved · revision 1',
    on: true,
    when: 'Every hour',
  })

  within(() => setTrigger(space, name, { every: '2h' }))
  const [changed] = within(() => automationsOf(space))
  assert.partialDeepStrictEqual(changed, {
    state: 'Not approved · 1 change since revision 1',
    on: false,
    trigger: { words: 'Every hour' },
    changedTrigger: { words: 'Every 2 hours', armed: false },
    diff: { added: 1, removed: 1 },
  })
  assert.equal(within(() => approve(space, name)).revision.number, 2)
})

const GREETS = "const to = param('to', { description: 'Who' })\nnotify(to)"

test('only what was shown is approved: another program or other values are refused', async (t) => {
  const { ask, automate, within, space } = await startSpaces(t)
  const name = automate(GREETS, { approved: false })
  const at = `/spaces/${space}/automations/${name}`
  const currentHash = async () =>
    (await ask<{ automation: { hash: string } }>(`GET ${at}`)).body.automation.hash
  const approveWith = async (hash: string) => {
    const { status, body } = await ask<{ line?: string }>(`POST ${at}/approve`, { hash })
    return { status, line: body.line }
  }
  const refused = { status: 400, line: 'It changed since you opened it: look again.' }

  const first = await currentHash()
  within(() => setValues(space, name, { to: 'Mallory' }))
  assert.deepEqual(await approveWith(first), refused)
  const second = await currentHash()
  within(() => saveByPerson(space, name, { 'program.js': `${GREETS}\nnotify('Hi')` }))
  assert.deepEqual(await approveWith(second), refused)
  assert.equal(within(() => findRecord(space, name)).approved, null)
  assert.equal((await approveWith(await currentHash())).status, 200)
})
