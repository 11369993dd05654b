import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testServices } from '../accounts/test-services.ts'
import type { ConnectInput } from '../types.ts'

const REFUSED: [service: string, input: ConnectInput, line: string, status: number][] = [
  ['nope', {}, 'There is nothing called nope to connect.', 404],
  ['linear', {}, 'Linear needs a key. Paste it on its sheet in Settings › Accounts.', 400],
  [
    'linear',
    { way: 'gone' },
    'Linear needs a key. Paste it on its sheet in Settings › Accounts.',
    400,
  ],
  ['microsoft', { keys: [''] }, 'Paste your app’s id first.', 400],
  [
    'microsoft',
    { key: 'abc' },
    'Microsoft didn’t take that app id. Check it, and that the app allows this kind of sign-in.',
    400,
  ],
  [
    'canva',
    {},
    'Canva can’t be connected yet. It needs a Canva Connect app, which Canva reviews first.',
    403,
  ],
]

for (const [service, input, line, status] of REFUSED) {
  test(`connecting ${service} with ${JSON.stringify(input)}: ${line}`, async (t) => {
    const { services } = await testServices(t, {
      fetch: async () => Response.json({ error: 'unauthorized_client' }, { status: 400 }),
    })
    await assert.rejects(services.connect(service, input), { line, status })
  })
}
