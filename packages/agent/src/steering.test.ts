import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openSteering, steering } from './steering.ts'
import type { WriteSteer } from './types.ts'

/** Writes entries whose ids count up. */
function writer() {
  const written: string[] = []
  const write: WriteSteer = (text, files, shown, wake) => {
    written.push([text, ...files, shown, wake ? 'wake' : 'user'].filter(Boolean).join(' '))
    const kind = wake ? ('wake' as const) : ('user' as const)
    return { id: `e${written.length}`, chat: 'c', exchange: 1, at: 0, kind, text, steer: {} }
  }
  return { written, write }
}

test('words wait in their order until the turn takes them', () => {
  const handle = steering()
  const { written, write } = writer()
  assert.equal(handle.steer('early', ['/a.png'], 'shown'), true)
  assert.equal(handle.steer(' \n'), false)
  assert.deepEqual(written, [])

  const open = openSteering(handle, write)
  handle.wake('work ended')
  handle.steer('late')
  assert.deepEqual(written, ['early /a.png shown user', 'work ended wake', 'late user'])

  const fromPerson = open.take(({ kind }) => kind === 'user')
  assert.deepEqual(
    fromPerson.map(({ text }) => text),
    ['early'],
  )
  assert.deepEqual(
    open.take().map(({ text }) => text),
    ['work ended', 'late'],
  )
  assert.deepEqual([open.waits(), open.take()], [false, []])
})

test('a closed handle gives back what nobody read, and takes no more', () => {
  const handle = steering()
  const { written, write } = writer()
  const open = openSteering(handle, write)
  handle.steer('unread')
  assert.equal(handle.live, true)
  assert.deepEqual(
    open.close().map(({ id }) => id),
    ['e1'],
  )
  assert.equal(handle.live, false)
  assert.equal(handle.steer('too late'), false)
  assert.deepEqual([written.length, open.close()], [1, []])
})
