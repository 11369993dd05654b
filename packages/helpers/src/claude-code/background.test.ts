import assert from 'node:assert/strict'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { type FakeClaude, fakeClaude } from '../../../../tests/fakes/claude-code/fake-claude.ts'
import { testDriver } from '../test-driver.ts'
import type { HelperEvent } from '../types.ts'

const claude = (t: TestContext, fake: FakeClaude) =>
  testDriver(t, 'claude-code', (home) => fakeClaude(home, fake))

const SERVER = { background: 'Start the dev server', command: 'sleep 60' }
const LATE = { file_path: 'late', content: '' }
const isText = (words: string) => (event: HelperEvent) =>
  event.kind === 'text' && event.text === words

test('a command that runs on doesn’t hold up the turn, and its program reads more', async (t) => {
  const command = 'until [ -e built ]; do sleep 0.02; done'
  const { driver, options, program, events, event, kinds } = claude(t, {
    plays: [
      [SERVER, { background: 'Build it', command, says: 'It is built.' }, 'Both run.'],
      ['In blue.'],
      [{ tool: 'Write', input: { file_path: 'built', content: '' }, writes: true }, 'Built.'],
    ],
  })
  const session = driver.start({ ...options, brief: 'Run it', keepsCommands: true })
  const end = await driver.idle(session)
  assert.deepEqual(end, { ok: true, text: 'Both run.', session: session.id, stopped: false })
  const runsOn = { running: session.running, background: session.background }
  assert.deepEqual(runsOn, { running: false, background: ['Start the dev server', 'Build it'] })

  driver.say(session, 'In blue')
  assert.equal(session.running, true)
  assert.equal((await driver.idle(session)).text, 'In blue.')
  driver.say(session, 'End the build')
  await driver.idle(session)
  // The command has ended, so it goes on by itself.
  await event(isText('It is built.'))
  assert.equal((await driver.idle(session)).text, 'It is built.')
  assert.deepEqual(session.background, ['Start the dev server'])
  assert.ok(kinds().lastIndexOf('woke') > kinds().indexOf('done'))
  assert.deepEqual(
    events.flatMap((one) => (one.kind === 'heard' ? one.text : [])),
    ['In blue', 'End the build'],
  )
  assert.equal(program.starts().length, 1)

  assert.deepEqual(driver.stop(session), { stopped: true })
  assert.equal((await driver.idle(session)).stopped, true)
  assert.deepEqual([session.pid, session.background], [undefined, []])
})

test('a server that it starts again by itself runs on too', async (t) => {
  const build = { background: 'Build it', command: 'sleep 0.1', does: [SERVER], says: 'It serves.' }
  const { driver, options, event } = claude(t, { plays: [[build, 'It builds.']] })
  const session = driver.start({ ...options, brief: 'Run it', keepsCommands: true })
  await event(isText('It serves.'))
  assert.equal((await driver.idle(session)).text, 'It serves.')
  assert.deepEqual(session.background, ['Start the dev server'])
})

test('other settings begin the program anew, which ends what ran on', async (t) => {
  const { driver, options, program, notes } = claude(t, { plays: [[SERVER, 'It runs.']] })
  const session = driver.start({ ...options, brief: 'Run it', mode: 'edit', keepsCommands: true })
  await driver.idle(session)
  driver.say(session, 'What is in there?', { mode: 'plan' })
  assert.equal((await driver.idle(session)).ok, true)
  const [, second] = program.starts()
  assert.ok(second?.args.includes('plan') && second.args.includes('--resume'))
  assert.deepEqual(notes(), [
    'Claude Code began anew with other settings, which ended “Start the dev server”.',
  ])
})

test('without leave to keep them, commands end with the answer', async (t) => {
  const { driver, options } = claude(t, { plays: [[SERVER, 'It runs.']] })
  const session = driver.start({ ...options, brief: 'Run it' })
  const { ok, text } = await driver.idle(session)
  assert.deepEqual({ ok, text, pid: session.pid }, { ok: true, text: 'It runs.', pid: undefined })
})

test('a sub-agent in the background belongs to the turn', async (t) => {
  const agent = { background: 'Look', command: 'sleep 0.2', agent: true, says: 'It looked.' }
  const { driver, options, kinds } = claude(t, { plays: [[agent, 'It looks.']] })
  const end = await driver.idle(driver.start({ ...options, brief: 'Look', keepsCommands: true }))
  assert.deepEqual({ ok: end.ok, text: end.text }, { ok: true, text: 'It looked.' })
  assert.ok(!kinds().includes('woke'))
})

for (const [what, fake] of [
  [
    'the words that waited',
    { thinks: 300, plays: [['Hi'], [{ tool: 'Write', input: LATE, writes: true }]] },
  ],
  [
    'a sub-agent’s work',
    { plays: [[{ background: 'Look', command: 'sleep 0.4; touch late', agent: true }]] },
  ],
] as [string, FakeClaude][]) {
  test(`a stop ends it before it goes on with ${what}`, async (t) => {
    const { driver, options, program } = claude(t, fake)
    const session = driver.start({ ...options, brief: 'Go' })
    while (!program.starts()[0]?.told.length) await wait(10)
    await wait(100)
    driver.say(session, 'And then this')
    driver.stop(session)
    assert.equal((await driver.idle(session)).stopped, true)
    await wait(600)
    assert.equal(existsSync(join(options.folder, 'late')), false)
  })
}
