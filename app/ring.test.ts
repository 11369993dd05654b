import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { test } from 'node:test'
import type { PlatformWindow } from './platform/types.ts'
import { ringAskOf, ringer } from './ring.ts'

const ASK = { title: 'Mira wrote', body: 'Hi', open: '#/inbox' }

for (const [body, ask] of [
  [
    { title: ' A\n title ', body: 7, open: '#/chat' },
    { title: 'A title', body: '', open: '#/chat' },
  ],
  [{ ...ASK, title: ' \n' }, undefined],
  [{ ...ASK, open: 'https://a.example/#/' }, undefined],
  [null, undefined],
] as const) {
  test(`asked to ring with ${JSON.stringify(body)}`, () => assert.deepEqual(ringAskOf(body), ask))
}

test('a notification isn’t shown over the window, and its click brings the window to its place', () => {
  const events = new EventEmitter()
  const done: unknown[] = []
  let focused = true
  let home = 'default'
  let window: PlatformWindow | undefined = {
    isFocused: () => focused,
    isMinimized: () => true,
    restore: () => done.push('restore'),
    show: () => done.push('show'),
    focus: () => done.push('focus'),
    run: async (script: string) => done.push(script),
  } as unknown as PlatformWindow
  const ring = ringer({
    canNotify: () => true,
    makeNotification: (...words) => {
      done.push(words)
      return { on: (event, hear) => void events.on(event, hear), show: () => done.push('ring') }
    },
    window: () => window,
    home: () => home,
    openAt: (place) => done.push(place),
  })
  assert.deepEqual(ring(ASK), { shown: false, why: 'in front' })
  assert.deepEqual(done, [])

  focused = false
  assert.deepEqual(ring(ASK), { shown: true })
  assert.deepEqual(done.splice(0), [['Mira wrote', 'Hi'], 'ring'])
  events.emit('click')
  assert.deepEqual(done.splice(0), ['restore', 'show', 'focus', 'location.hash = "#/inbox"'])
  home = 'work'
  events.emit('click')
  assert.deepEqual(done.splice(0), ['restore', 'show', 'focus'])
  home = 'default'
  window = undefined
  events.emit('click')
  assert.deepEqual(done, ['#/inbox'])
})
