import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { doorState } from '../../api/door-state.ts'
import { door } from '../../api/find-door.ts'
import { callLine } from './call-line.ts'

/** An engine that answers nothing. */
class SilentSocket {
  static all: SilentSocket[] = []
  questions: { name: string }[] = []
  onopen?: () => void
  onclose?: () => void
  constructor() {
    SilentSocket.all.push(this)
    setImmediate(() => this.onopen?.())
  }
  send(question: string) {
    this.questions.push(JSON.parse(question))
  }
  close() {
    this.onclose?.()
  }
}

test('calls that wait their turn are not made once their screen is closed', async () => {
  Object.assign(globalThis, { WebSocket: SilentSocket })
  door.url = 'http://127.0.0.1:1'
  doorState.set('open')
  const { call, close } = callLine('notes')
  await assert.rejects(call('notes.add', { text: 'a'.repeat(5_000_000) }), { status: 400 })

  const calls = Promise.allSettled(Array.from({ length: 20 }, () => call('notes.add', {})))
  while (!SilentSocket.all[0]?.questions.length) await nextTurn()
  close()
  const ends = await calls
  assert.ok(ends.every(({ status }) => status === 'rejected'))
  assert.deepEqual(
    SilentSocket.all.map(({ questions }) => questions.length),
    [6],
  )
})
