import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import { syncBuiltinESMExports } from 'node:module'
import { type TestContext, test } from 'node:test'
import { setImmediate as rest } from 'node:timers/promises'
import type { Home } from '#packages/store/light.ts'
import type { Platform } from '../platform/types.ts'
import type { Shell } from '../shell.ts'
import { startEngine } from './start-engine.ts'

const HOME = { id: 'default', folder: '/homes/first' } as Home

/** A shell whose engines are played: `engines` are those that were started. */
function shellOf(t: TestContext) {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.timers.reset()
    syncBuiltinESMExports()
  })
  t.mock.method(console, 'error', () => {})
  const engines: PlayedEngine[] = []
  const sent: string[] = []
  const platform: Partial<Platform> = {
    // A Mac’s engine has no key of the shell to wait for.
    system: 'darwin',
    env: { TESSARY_SECRETS_KEY: 'x'.repeat(32) },
    packaged: false,
    paths: { shell: '/app' } as Platform['paths'],
    fork: (_file, { env }) => engines[engines.push(playedEngine(env)) - 1] as PlayedEngine,
  }
  const shell = {
    platform,
    token: 'secret',
    keys: {},
    quitting: false,
    window: { send: (channel: string) => sent.push(channel) },
  } as unknown as Shell
  return { shell, engines, sent, tick: (ms: number) => t.mock.timers.tick(ms) }
}

type PlayedEngine = ReturnType<typeof playedEngine>

function playedEngine(env: NodeJS.ProcessEnv) {
  const events = new EventEmitter()
  const posted: unknown[] = []
  return {
    env,
    posted,
    pid: undefined as number | undefined,
    post: (message: unknown) => void posted.push(message),
    end: () => void events.emit('exit', 0),
    on: (event: string, hear: (said: unknown) => void) => void events.on(event, hear),
    say: (message: unknown) => void events.emit('message', message),
    exit: (code: number) => void events.emit('exit', code),
  }
}

test('one that ends without a port waits longer each time, one that had listened not at all', async (t) => {
  const { shell, engines, sent, tick } = shellOf(t)
  const address = startEngine(shell, HOME)
  for (const waitMs of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    await rest()
    const before = engines.length
    engines.at(-1)?.exit(1)
    await rest()
    tick(waitMs - 1)
    await rest()
    assert.equal(engines.length, before)
    tick(1)
    await rest()
    assert.equal(engines.length, before + 1, `after ${waitMs} ms`)
  }

  engines.at(-1)?.say({ port: 4000 })
  assert.equal(await address, 'http://127.0.0.1:4000')
  const before = engines.length
  engines.at(-1)?.exit(1)
  await rest()
  assert.equal(engines.length, before + 1)
  // Until the next port the old address stays.
  assert.equal(shell.engine?.url, 'http://127.0.0.1:4000')
  engines.at(-2)?.say({ port: 4000 })
  engines.at(-1)?.say({ port: 4001 })
  assert.equal(shell.engine?.url, 'http://127.0.0.1:4001')
  assert.deepEqual(sent, ['tessary:engine-moved', 'tessary:engine-moved'])

  shell.quitting = true
  engines.at(-1)?.exit(0)
  await rest()
  assert.equal(engines.length, before + 1)
})

test('the token is handed over at once and when it is asked for, never in the environment', async (t) => {
  const { shell, engines } = shellOf(t)
  shell.platform.env.TESSARY_TOKEN = 'another'
  void startEngine(shell, HOME)
  await rest()
  const [engine] = engines
  engine?.say({ t: 'token?' })
  const token = { t: 'token', token: 'secret' }
  assert.deepEqual(engine?.posted, [token, token])
  const secrets = Object.keys(engine.env).filter((name) => /TOKEN|SECRETS/.test(name))
  assert.deepEqual(secrets, [])
})

test('an engine that hangs is ended by force', async (t) => {
  const { shell, engines, tick } = shellOf(t)
  void startEngine(shell, HOME)
  await rest()
  const [engine] = engines as [PlayedEngine]
  const hanging = spawn('sleep', ['60'])
  hanging.on('exit', () => engine.exit(9))
  Object.assign(engine, { pid: hanging.pid, end() {} })

  const stopped = shell.stopEngine?.()
  tick(8000)
  await stopped
  assert.equal(hanging.signalCode, 'SIGKILL')
})

test('an engine that is stopped before its process is there doesn’t go on', async (t) => {
  const { shell, engines, tick } = shellOf(t)
  void startEngine(shell, HOME)
  await rest()
  const [engine] = engines as [PlayedEngine]
  engine.end = () => {
    throw new Error('it can’t be asked')
  }
  await shell.stopEngine?.()
  const late = spawn('sleep', ['60'])
  engine.pid = late.pid
  tick(8000)
  await once(late, 'exit')
  assert.equal(late.signalCode, 'SIGKILL')
})

test('what was stopped is neither heard nor started again, also while it waits for its next start', async (t) => {
  const { shell, engines, sent, tick } = shellOf(t)
  void startEngine(shell, HOME)
  await rest()
  engines[0]?.exit(1)
  await rest()
  await shell.stopEngine?.()
  tick(60_000)
  await rest()
  assert.equal(engines.length, 1)

  void startEngine(shell, HOME)
  await rest()
  await shell.stopEngine?.()
  engines[1]?.say({ port: 4000 })
  await rest()
  assert.deepEqual({ engine: shell.engine, sent }, { engine: undefined, sent: [] })
  assert.equal(engines.length, 2)
})
