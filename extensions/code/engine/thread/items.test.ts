import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { FileDiff } from '#packages/diffs'
import { Clock } from '#packages/store'
import { write } from '../sessions/thread.ts'
import { testCode } from '../test-code.ts'
import type { CodeSession, SessionItem } from '../types.ts'
import { CLOUD_LINES } from './cloud-lines.ts'
import { itemsOf } from './items.ts'

const DIFF: FileDiff = { path: 'a.ts', kind: 'new', added: 0, removed: 0, hunks: [] }

/** A session at work, whose thread the test writes. */
async function writtenSession(t: Parameters<typeof testCode>[0]) {
  const { e, here, thread } = await testCode(t)
  const session = { id: 'code-1', title: 'Say hi', state: 'working' } as CodeSession
  here(() => write.open(session))
  return {
    e,
    session,
    here,
    /** As the screen reads it, which is the same as drawn anew. */
    items(more: Partial<CodeSession> = {}): SessionItem[] {
      const items = here(() => itemsOf({ ...session, ...more }))
      const anew = here(() => itemsOf({ ...session, ...more }, thread(session)))
      assert.deepEqual(items, anew)
      return items
    },
  }
}

test('a thread is drawn as it grows', async (t) => {
  let now = 1_000
  Clock.use({ now: () => now })
  t.after(() => Clock.use(null))
  const { e, session, here, items } = await writtenSession(t)
  assert.deepEqual(items(), [])

  const steered = here(() => {
    write.system(session, 'Claude Code in ~/shop.')
    write.user(session, 1, 'Say hi', { files: ['/a.txt'], images: ['/b.png'] })
    write.call(session, 1, '1:a', 'Edit', 'a.ts')
    write.result(session, 1, { call: '1:gone', tool: 'Edit', state: 'done' })
    return write.user(session, 1, 'Use blue', {}, { steer: true })
  })
  const opening = { kind: 'me', at: 1_000, text: 'Say hi', files: ['/a.txt', '/b.png'] }
  const edit = { kind: 'step', id: '1:a', at: 1_000, tool: 'Edit', target: 'a.ts' }
  const blue = { kind: 'me', at: 1_000, text: 'Use blue' }
  assert.deepEqual(items({ unread: [steered.id] }), [
    opening,
    { ...edit, state: 'doing' },
    { ...blue, unread: true, steer: {} },
  ])

  now = 3_600
  here(() => {
    const step = { call: '1:a', tool: 'Edit', state: 'done', output: 'ok' } as const
    write.result(session, 1, step, { diff: [DIFF], exit: 0 })
    e.sessions.markSteer(steered.id, { step: 1, after: steered.id })
    write.said(session, 1, 'Hi', 'a-model')
    write.note(session, 1, CLOUD_LINES.started, 'done')
    write.note(session, 1, 'Odd', 'loud' as 'info')
  })
  const begun = [
    opening,
    { ...edit, state: 'done', secs: 3, output: 'ok', diff: [DIFF], exit: 0 },
    { ...blue, steer: { step: 1 } },
    { kind: 'said', at: 3_600, text: 'Hi' },
    { kind: 'note', at: 3_600, text: CLOUD_LINES.started, tone: 'done', link: 'https://cloud' },
    { kind: 'note', at: 3_600, text: 'Odd', tone: 'done' },
  ]
  const cloud = { id: 'c', url: 'https://cloud' }
  assert.deepEqual(items({ cloud }), begun)
  // A turn that fails early leaves its words to the next one.
  assert.deepEqual(items({ cloud, unread: [steered.id] })[2], { ...begun[2], unread: true })
  assert.deepEqual(items({ cloud }), begun)
})

test('a step waits with its ask, and is over with its turn', async (t) => {
  const { e, session, here, items } = await writtenSession(t)
  const step = { id: 'ask-1', tool: 'Bash', title: 'Allow it?', step: '1:a' }
  const states = (more?: Partial<CodeSession>) =>
    items(more).map((item) =>
      item.kind === 'ask' ? item.ask.state : 'state' in item && item.state,
    )

  here(() => {
    write.call(session, 1, '1:a', 'Bash', 'make')
    write.ask(session, 1, { ...step, id: 'gone' })
    e.asks.add({ id: 'ask-1', app: 'code', title: 'Allow it?', answers: [] })
    write.ask(session, 1, step)
  })
  assert.deepEqual(states(), ['waiting', 'waiting'])

  e.asks.answer('ask-1', 'yes')
  here(() => write.answered(session, 1, { ...step, value: 'yes', line: 'You allowed it' }))
  assert.deepEqual(states(), ['doing', 'answered'])
  assert.deepEqual(states({ state: 'stopped' }), ['done', 'answered'])

  here(() => write.call(session, 2, '2:a', 'Bash', 'make'))
  assert.deepEqual(states(), ['done', 'answered', 'doing'])
})
