import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { fakeClaude } from '../../../../tests/fakes/claude-code/fake-claude.ts'
import { fakeCodex } from '../../../../tests/fakes/codex/fake-codex.ts'
import { step, testDriver } from '../test-driver.ts'
import type { HelperSession } from '../types.ts'

/* What callers rely on whichever helper works: each driver with its program. */

const MINUTE = 60_000

for (const [name, rig] of [
  [
    'Claude Code',
    (t: TestContext, does?: 'works' | 'forgets') => {
      const fakes = {
        works: { plays: [[{ tool: 'Bash', ms: MINUTE }]] },
        forgets: { refuses: { '--resume': 'No conversation found with session ID: old' } },
      }
      return testDriver(t, 'claude-code', (home) => fakeClaude(home, does && fakes[does]))
    },
  ],
  [
    'Codex',
    (t: TestContext, does?: 'works' | 'forgets') => {
      const gone = { message: 'no rollout found for thread id old' }
      const fakes = {
        works: { plays: [{ runs: 'make', ms: MINUTE }] },
        forgets: { refuses: { 'thread/resume': gone } },
      }
      return testDriver(t, 'codex', (home) => fakeCodex(home, does && fakes[does]))
    },
  ],
] as const) {
  test(`${name}: words said as its answer comes start the next turn`, async (t) => {
    const { driver, options, program, notes, events, kinds } = rig(t)
    const session = driver.start({
      ...options,
      brief: 'Say hi',
      onLine(line) {
        if (!/"success"|turn\/completed/.test(line) || notes().length > 0) return
        // The line is told before it is read.
        queueMicrotask(() => driver.say(session, 'And bye', { files: ['a.ts'] }))
      },
    })
    const end = await driver.idle(session)
    assert.deepEqual(end, { ok: true, text: 'Hi', session: session.id, stopped: false })
    assert.deepEqual(notes(), [`${name} is ending this turn. It reads your words in its next one.`])
    assert.equal(program.starts().length, 2)
    assert.deepEqual(kinds(), ['text', 'note', 'heard', 'text', 'done'], 'one end for both')
    assert.deepEqual(events[2], { kind: 'heard', text: 'And bye\n\nAttached:\n- a.ts' })
  })

  test(`${name}: an abort ends it at once, and nothing starts after it`, async (t) => {
    const { driver, options, event, program } = rig(t, 'works')
    const stop = new AbortController()
    const session = driver.start({ ...options, brief: 'Go', signal: stop.signal })
    await event(step('doing'))
    stop.abort()
    assert.equal(driver.say(session, 'Wait').kept, false)
    assert.equal((await driver.idle(session)).stopped, true)
    driver.say(session, 'Go on')
    assert.equal((await driver.idle(session)).stopped, true)
    assert.equal(program.starts().length, 1)
  })

  test(`${name}: the end of the engine ends it, and no other starts`, async (t) => {
    const { driver, options, event, stop, program } = rig(t, 'works')
    const session = driver.start({ ...options, brief: 'Go' })
    await event(step('doing'))
    stop()
    assert.equal((await driver.idle(session)).detail, 'exit SIGTERM')
    driver.say(session, 'Go on')
    assert.equal((await driver.idle(session)).text, `${name} couldn’t start.`)
    assert.equal(program.starts().length, 1)
  })

  test(`${name}: a session that it let go begins anew`, async (t) => {
    const { driver, options, notes, program } = rig(t, 'forgets')
    const anew = () => 'All that was said'
    const session = driver.resumeLater({ ...options, anew, id: 'old' })
    driver.say(session, 'Go on')
    assert.equal((await driver.idle(session)).text, 'Hi')
    assert.notEqual(session.id, 'old')
    assert.match(JSON.stringify(program.starts().at(-1)?.told), /All that was said/)
    assert.deepEqual(notes(), [`${name} no longer has what was said before, so it begins anew.`])
  })

  test(`${name}: only a session of its own is carried on`, (t) => {
    const { driver, options } = rig(t)
    const id = '--dangerously-skip-permissions'
    assert.throws(() => driver.resumeLater({ ...options, id }), { status: 400 })
    const handle: HelperSession = { helper: 'codex', folder: '/', running: false }
    assert.throws(() => driver.say(handle, 'Hi'), { message: 'No such session.' })
    assert.equal(driver.stop(handle).stopped, false)
  })
}
