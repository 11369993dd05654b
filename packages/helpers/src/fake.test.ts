import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHelper } from './fake.ts'
import type { HelperEvent } from './types.ts'

test('a fake helper plays its turns: asks, hears, carries on, stops', async () => {
  const { driver, handed } = fakeHelper([
    {
      steps: [
        { kind: 'ask', id: 'a', tool: 'Bash', text: 'Run a command' },
        { kind: 'text', text: 'Done.' },
      ],
    },
    { steps: [() => new Promise(() => {})] },
  ])
  const events: HelperEvent[] = []
  const session = driver.start({
    folder: '/work',
    brief: 'Draw it',
    onEvent(event) {
      events.push(event)
      if (event.kind !== 'ask') return
      driver.say(session, 'in blue')
      event.answer({ allow: false, message: 'No.' })
    },
  })
  assert.equal(session.running, true)
  const end = await driver.idle(session)
  assert.deepEqual(end, { ok: true, text: 'Done.', session: session.id, stopped: false })
  assert.deepEqual(
    events.map((event) => event.kind),
    ['ask', 'heard', 'text', 'done'],
  )
  assert.deepEqual(handed[0]?.replies, [{ allow: false, message: 'No.' }])
  assert.deepEqual(
    handed[0]?.said.map((said) => said.text),
    ['in blue'],
  )

  const later = driver.resumeLater({ folder: '/work', id: 'own-id', onEvent() {} })
  driver.say(later, 'Go on', { model: 'big' })
  driver.stop(later)
  assert.equal((await driver.idle(later)).stopped, true)
  assert.deepEqual(
    { resumed: handed[1]?.resumed, words: handed[1]?.words, model: handed[1]?.options.model },
    { resumed: 'own-id', words: 'Go on', model: 'big' },
  )
})
