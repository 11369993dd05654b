import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { profileIn, profilePrefix } from './launch.ts'
import { onProfile, sweep, sweepProfiles } from './sweep.ts'

test('a sweep ends what runs on a dead engine’s profile and removes the folder', async (t) => {
  const dir = mkdtempSync(join(tmpdir(), 'sweep-test-'))
  t.after(() => rmSync(dir, { recursive: true }))
  const dead = spawn('true')
  await once(dead, 'exit')

  const make = (name: string) => {
    mkdirSync(profileIn(join(dir, name)), { recursive: true })
    return join(dir, name)
  }
  const stale = make(`${profilePrefix('lab', dead.pid)}aaaaaa`)
  const notStale = [
    make(`${profilePrefix('lab')}aaaaaa`),
    make(`${profilePrefix('lab', process.ppid)}aaaaaa`),
    make(`${profilePrefix('apps', dead.pid)}aaaaaa`),
    make('lab-chrome-abc'),
  ]
  const wait = ['-e', 'setTimeout(() => {}, 30_000)', '--']
  const orphan = spawn(process.execPath, [...wait, `--user-data-dir=${profileIn(stale)}`])
  await once(orphan, 'spawn')
  const ended = once(orphan, 'exit')

  assert.deepEqual(await sweep('lab', { dir }), [stale])
  assert.deepEqual(await ended, [null, 'SIGKILL'])
  assert.deepEqual([stale, ...notStale].map(existsSync), [false, true, true, true, true])
  assert.deepEqual(await sweepProfiles({ prefix: 'lab-chrome-', dir: join(dir, 'none') }), [])
})

for (const [rest, runs] of [
  ['', true],
  [' about:blank', true],
  ['-2 about:blank', false],
] as const) {
  test(`a command line with “chrome-profile${rest}” ${runs ? 'is' : 'isn’t'} on the profile`, () =>
    assert.equal(onProfile(`chrome --user-data-dir=/tmp/a/chrome-profile${rest}`, '/tmp/a'), runs))
}
