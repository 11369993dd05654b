import assert from 'node:assert/strict'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { dropHand, HAND_FILE, HAND_MOUNT, handOver, takeBackHand } from './hand-over.ts'

const home = mkdtempSync(join(tmpdir(), 'hand-over-'))
after(() => rmSync(home, { recursive: true }))

test('only the owner can read a hand, and nothing of it stays', () => {
  const hand = { TESSARY_TOKEN: 'opensesame' }
  const [flag, mount] = handOver(home, 'tessary-a', hand)
  const [folder = '', inside] = mount.split(':')
  const file = join(folder, HAND_FILE)
  assert.deepEqual({ flag, inside }, { flag: '-v', inside: HAND_MOUNT })
  assert.deepEqual(JSON.parse(readFileSync(file, 'utf8')), hand)
  assert.deepEqual([folder, file].map(modeOf), [0o700, 0o600])

  takeBackHand(home, 'tessary-a')
  assert.deepEqual([folder, file].map(existsSync), [true, false])
  dropHand(home, 'tessary-a')
  assert.equal(existsSync(folder), false)
})

test('a folder that others could read is closed to them', () => {
  const folder = join(home, 'compute', 'hands', 'tessary-open')
  mkdirSync(folder, { recursive: true, mode: 0o755 })
  handOver(home, 'tessary-open', {})
  assert.equal(modeOf(folder), 0o700)
})

const long = `${'a'.repeat(50)}-${'b'.repeat(9)}`
for (const [hand, line] of [
  [{ '1ST': 'x' }, '“1ST” isn’t a name a machine’s secret can have.'],
  [{ [long]: 'x' }, `“${'a'.repeat(40)}” isn’t a name a machine’s secret can have.`],
  [{ GOOD: 'x', KEY: 'one\ntwo' }, 'KEY isn’t one line.'],
] as const) {
  test(`nothing is written: ${line}`, () => {
    assert.throws(() => handOver(home, 'tessary-bad', { ...hand }), { line, status: 400 })
    assert.equal(existsSync(join(home, 'compute', 'hands', 'tessary-bad')), false)
  })
}

test('no machine’s name leads out of the folder of hands', () => {
  for (const id of ['', '..', 'a/../..']) assert.throws(() => dropHand(home, id), { status: 400 })
})

function modeOf(path: string) {
  return statSync(path).mode & 0o777
}
