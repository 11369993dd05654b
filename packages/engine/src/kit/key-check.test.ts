import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ask, Offline, Refused } from './key-check.ts'

const broken = () =>
  new Response(new ReadableStream({ start: (stream) => stream.error(new Error('cut off')) }))

for (const [why, respond, expected] of [
  ['a 404 refuses the key', () => new Response('', { status: 404 }), new Refused('404')],
  ['a 500 proves nothing', () => new Response('', { status: 500 }), new Offline('500')],
  [
    'an error inside a success refuses it',
    () => Response.json({ ok: false }),
    new Refused('refused'),
  ],
  ['a success that isn’t JSON is empty', () => new Response('<html>'), new Refused('refused')],
  ['an answer cut off proves nothing', broken, new Offline('Error: cut off')],
  ['a success is its JSON', () => Response.json({ ok: true }), { ok: true }],
] as const) {
  test(`key check: ${why}`, async () => {
    const answer = ask({ f: async () => respond() }, 'https://service.example', {}, (b) => !b.ok)
    if (!(expected instanceof Error)) return assert.deepEqual(await answer, expected)
    await assert.rejects(answer, (error) => {
      assert.equal((error as Error).constructor, expected.constructor)
      assert.equal((error as Error).message, expected.message)
      return true
    })
  })
}

test('a key that was cut as it was copied is refused, not taken for silence', async () => {
  const headers = { authorization: 'Bearer abc…' }
  const f = async (url: unknown, init?: RequestInit) =>
    Response.json(new Request(`${url}`, init).url)
  await assert.rejects(ask({ f }, 'https://service.example', { headers }), Refused)
})
