import assert from 'node:assert/strict'
import { test } from 'node:test'
import { retryAfterOf, slowDown } from '#packages/engine'
import { readTurns } from './read-turns.ts'

/** Turns whose waits end when the test says so. */
function turns() {
  const timers = new Map<number, Set<() => void>>()
  const read = readTurns({
    retryAfterOf,
    after(ms, _, work) {
      const its = timers.get(ms) ?? new Set()
      timers.set(ms, its.add(work))
      return () => void its.delete(work)
    },
  })
  return {
    read,
    /** All that waits for so long goes on. */
    async passes(ms: number) {
      await new Promise(setImmediate)
      const due = [...(timers.get(ms) ?? [])]
      timers.delete(ms)
      for (const work of due) work()
      await new Promise(setImmediate)
    },
  }
}

const here = (at: string) => ({ at, isHere: true })
const NO_ANSWER = { line: 'The drive that it is on doesn’t answer.' }
const OTHERS = { line: 'Another drive doesn’t answer, and keeps files from being read.' }

test('files that hang hold two turns, and nobody else waits for them', async () => {
  const { read, passes } = turns()
  const begun: string[] = []
  const hangs = (at: string) =>
    read(here(at), () => {
      begun.push(at)
      return new Promise(() => {})
    })
  const failures = Promise.all([
    assert.rejects(hangs('/Volumes/Old/a/1'), NO_ANSWER),
    assert.rejects(hangs('/Volumes/Old/b/2'), NO_ANSWER),
    assert.rejects(hangs('/Volumes/Old/3'), NO_ANSWER),
    assert.rejects(hangs('/home/ann/tea.md'), OTHERS),
  ])
  assert.equal(await read({ at: 'slack', isHere: false }, async () => 'Hi'), 'Hi')
  await passes(30_000)
  await failures
  assert.deepEqual(begun, ['/Volumes/Old/a/1', '/Volumes/Old/b/2'])
  await assert.rejects(hangs('/home/ann/plan.md'), OTHERS)
})

test('one file that hangs keeps only its own drive from being read', async () => {
  const { read, passes } = turns()
  const hanging = assert.rejects(
    read(here('/mnt/old/a'), () => new Promise(() => {})),
    NO_ANSWER,
  )
  await passes(30_000)
  await hanging
  await assert.rejects(
    read(here('/mnt/old/b/c'), async () => ''),
    NO_ANSWER,
  )
  assert.equal(await read(here('/mnt/new/b'), async () => 'Tea'), 'Tea')
})

test('services that never answer keep nobody waiting for long', async () => {
  const { read, passes } = turns()
  for (let n = 0; n < 4; n++) void read({ at: 'slow', isHere: false }, () => new Promise(() => {}))
  const page = read({ at: 'a.test', isHere: false }, async () => 'Tea')
  await passes(120_000)
  assert.equal(await page, 'Tea')
})

test('a service that asks for a pause gets one, and then all is read', async () => {
  const { read, passes } = turns()
  let room = 3
  let most = 0
  let going = 0
  let refused = 0
  const channels = Array.from({ length: 20 }, (_, n) =>
    read({ at: 'slack', isHere: false }, async () => {
      most = Math.max(most, ++going)
      await new Promise(setImmediate)
      going--
      if (room-- > 0) return n
      refused++
      throw slowDown({ name: 'Slack' }, 7)
    }),
  )
  for (let pauses = 0; pauses < 8; pauses++) {
    for (let turn = 0; turn < 10; turn++) await new Promise(setImmediate)
    assert.equal(await read({ at: 'github', isHere: false }, async () => 'open'), 'open')
    room = 3
    await passes(7_000)
  }
  assert.deepEqual(
    await Promise.all(channels),
    channels.map((_, n) => n),
  )
  assert.equal(most, 4)
  assert.ok(refused < 40, `${refused} requests were refused`)
})
