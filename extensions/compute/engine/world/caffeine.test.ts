import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { LiveProgram, ProgramResult } from '#packages/engine'
import { caffeine } from './caffeine.ts'

test('a Mac is held awake once, and again after its keeper ended', async () => {
  const log: string[] = []
  const ends: ((result: ProgramResult) => void)[] = []
  const spawn = (command: string, args: string[]): LiveProgram => {
    log.push([command, ...args].join(' '))
    const { promise, resolve } = Promise.withResolvers<ProgramResult>()
    ends.push(resolve)
    return { onLine() {}, done: promise, stop: () => void log.push('stop'), running: () => true }
  }
  const programs = { spawn, exec: () => assert.fail('nothing is waited for') }
  const keeper = caffeine({ programs }, { platform: 'darwin', pid: 7 })
  const command = '/usr/bin/caffeinate -i -s -w 7'

  keeper.hold()
  keeper.hold()
  ends[0]?.({ code: 127, out: '', err: '' })
  await new Promise(setImmediate)
  keeper.hold()
  keeper.letGo()
  keeper.letGo()
  assert.deepEqual(log, [command, command, 'stop'])

  const elsewhere = caffeine({ programs }, { platform: 'linux' })
  elsewhere.hold()
  assert.deepEqual({ can: elsewhere.can, started: log.length }, { can: false, started: 3 })
})
