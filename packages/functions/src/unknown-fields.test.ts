import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import type { Caller } from '#packages/contracts'
import { fake, testEngine } from './test-engine.ts'
import { unknownFields } from './unknown-fields.ts'

const person = z.object({ name: z.string() })
const mail = z.object({
  to: z.union([z.string(), z.array(person)]),
  event: person.extend({ at: z.string().optional() }).optional(),
  sizes: z.record(z.string(), person).default({}),
  kind: z.union([z.object({ a: z.string() }), z.object({ a: z.string(), b: z.number() })]),
  extra: z.looseObject({}),
  read: z.preprocess((value) => value, person),
})

for (const [input, unknown] of [
  [{ to: 'Ann', cc: 'Ben', bcc: undefined }, ['cc']],
  [
    {
      to: [
        { name: 'Ann', mail: 'a@b' },
        { name: 'Ben', mail: 'b@b' },
      ],
    },
    ['to.mail'],
  ],
  [
    { event: { name: 'Tea', colour: 'red' }, sizes: { s: { name: 'S', x: 1 } } },
    ['event.colour', 'sizes.x'],
  ],
  [{ kind: { a: '', b: 1 }, extra: { any: 1 }, read: { other: 1 } }, []],
  ['no object', []],
] as const) {
  test(`of ${JSON.stringify(input)} unknown: ${unknown.join(', ') || 'nothing'}`, () => {
    assert.deepEqual(unknownFields(mail, input), unknown)
  })
}

test('a model’s call with a field that isn’t there is refused; an app’s goes on', async (t) => {
  const input = z.object({ to: z.string() })
  const { dispatch, runs } = testEngine(t, [fake('mail.send', { input, effect: ['changes'] })])
  const fields = { to: 'Ann', cc: 'Ben' }
  const byModel: Caller = { origin: 'chat', agent: 'chat' }
  await assert.rejects(dispatch('mail.send', fields, byModel), {
    line: 'mail.send takes no cc.',
    detail: 'mail.send(to: string)\n  // Fake mail.send',
    status: 400,
  })
  assert.deepEqual(runs.open(), [])
  assert.equal((await dispatch('mail.send', fields, { ...byModel, origin: 'app' })).state, 'done')
})
