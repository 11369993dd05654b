import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { lineOf } from '#packages/contracts'
import { inputSchema } from './input-schema.ts'

/** Types named twice at every level, which is twice as many schemas at each. */
const doubled = Array.from({ length: 40 }).reduce<object>(
  (inner) => ({ type: ['object', 'object'], properties: { inner } }),
  {},
)

for (const [what, field, value] of [
  ['a pattern', { type: 'string', pattern: '^(a+)+b$' }, 'aaa'],
  ['a schema within itself', { anyOf: [{ $ref: '#' }, { $ref: '#' }] }, 'no object'],
  ['a type named twice', doubled, 'no object'],
  ['a plain type', { type: 'number' }, 'no number'],
] as const) {
  test(`${what} is left to the extension to check`, () => {
    const schema = inputSchema({ type: 'object', properties: { note: field } })
    assert.deepEqual(schema.parse({ note: value, more: 1 }), { note: value, more: 1 })
    assert.throws(() => schema.parse('no object'))
  })
}

test('models are told of the fields', () => {
  const fields = { note: { type: 'string', description: 'What to keep' }, tags: { type: 'array' } }
  const input = inputSchema({ type: 'object', properties: fields, required: ['note'] })
  const line = lineOf({ name: 'notes.add', app: 'notes', says: 'Add a note', input })
  assert.equal(line, 'notes.add(note: string, tags?: any[])\n  // Add a note')
  const jsonSchema = z.toJSONSchema(input, { io: 'input' })
  assert.deepEqual(jsonSchema.required, ['note'])
  assert.deepEqual(jsonSchema.properties?.note, fields.note)
})
