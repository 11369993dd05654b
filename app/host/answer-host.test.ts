import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { EngineProcess, OpenDialog, SafeStorage } from '../platform/types.ts'
import type { Shell } from '../shell.ts'
import { answerHost } from './answer-host.ts'

const safeStorage: SafeStorage = {
  canSeal: async () => true,
  backend: () => 'kwallet6',
  seal: async (text) => Buffer.from(text).toString('base64'),
  open: async () => {
    throw new Error('no sealed bytes')
  },
}
const locked = { ...safeStorage, canSeal: async () => false }

for (const [kind, body, keyring, answer] of [
  ['secret.seal', { text: 'sk-1' }, safeStorage, { ok: true, value: 'c2stMQ==' }],
  ['secret.open', { text: '?' }, safeStorage, { ok: false, error: 'no sealed bytes' }],
  ['secret.open', undefined, safeStorage, { ok: false, error: 'Nothing to seal or open.' }],
  [
    'secret.seal',
    { text: 'sk-1' },
    locked,
    { ok: false, error: 'This Mac can’t seal a secret for the app right now.' },
  ],
  ['files.pick', { one: true }, safeStorage, { ok: true, value: ['/openFile'] }],
  ['tea.make', {}, safeStorage, { ok: false, error: 'The app doesn’t do tea.make.' }],
] as const) {
  test(`${kind} is answered ${JSON.stringify(answer)}`, async () => {
    const posted = await new Promise((resolve) => {
      const pickPaths = async ({ properties: [first] }: OpenDialog) => [`/${first}`]
      const shell = { platform: { system: 'darwin', safeStorage: keyring, pickPaths } } as Shell
      const engine = { post: resolve } as EngineProcess
      answerHost(shell, engine, { id: 'h1', kind, body })
    })
    assert.deepEqual(posted, { t: 'host', id: 'h1', ...answer })
  })
}
