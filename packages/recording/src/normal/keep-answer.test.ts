import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import type { Mask } from '../types/index.ts'
import { bodyBack, errorBack, wordsBack } from './give-back.ts'
import { errorOf, keepBody, keepWords, keptHeaders, LINE_MOST, scrubWords } from './keep-answer.ts'

const dir = mkdtempSync(join(tmpdir(), 'answers-'))
after(() => rmSync(dir, { recursive: true }))

const recorded = { home: '/homes/recorded', secrets: ['my-secret'] }
const played = { home: '/homes/played' }

for (const [text, kept] of [
  ['{ "id": 12345678901234567 }', '{ "id": 12345678901234567 }'],
  ['{ "id": [12345678901234567], "key": "x" }', '{"id":[12345678901234567],"key":"<key>"}'],
  ['{ "key": 12345678901234567 }', '{"key":"<key>"}'],
  ['{ "a": 1.0 }', '{ "a": 1.0 }'],
  ['{"a" my-secret', '{"a" <key>'],
] as const) {
  test(`${text} is kept as ${kept}`, () => assert.equal(scrubWords(text, recorded), kept))
}

test('a mask reaches an id that is too long for a number', () => {
  const keepText = (text: string) => text.replaceAll('12345678901234567', '76543210987654321')
  const options = { mask: { keepText, swapText: keepText } as unknown as Mask }
  const text = '{"id":12345678901234567,"key":"x"}'
  assert.equal(scrubWords(text, options), '{"id":76543210987654321,"key":"<key>"}')
})

test('bodies come back with this machine’s paths, long ones from files', () => {
  const path = '/homes/recorded/a'
  const short = 'a'.repeat(LINE_MOST)
  for (const [text, type, place, back] of [
    [path, 'text/plain', 'body', '/homes/played/a'],
    ['', '', 'body', ''],
    [short, 'text/plain', 'body', short],
    [`${path}${short}`, '', 'file', `/homes/played/a${short}`],
    [path, 'image/png', 'file', path],
  ] as const) {
    const answer = keepBody(dir, Buffer.from(text), type, recorded)
    assert.deepEqual(Object.keys(answer), [place])
    const headers = { 'content-type': type }
    assert.equal(String(bodyBack(dir, { ...answer, headers }, played)), back)
    assert.equal(
      wordsBack(dir, keepWords(dir, text, recorded), played),
      text.replace('recorded', 'played'),
    )
  }
  assert.equal(bodyBack(dir, { status: 204 }, played), undefined)
})

test('errors come back as they were thrown', () => {
  const stopped = errorBack(errorOf(AbortSignal.abort().reason, recorded), played)
  assert.ok(stopped instanceof DOMException && stopped.name === 'AbortError')
  assert.ok(errorBack(errorOf(new TypeError('x'), recorded), played) instanceof TypeError)
  const refused = Object.assign(new Error('no /homes/recorded'), { name: 'Refused', status: 403 })
  const { name, message, status } = errorBack(errorOf(refused, recorded), played) as typeof refused
  assert.deepEqual(
    { name, message, status },
    { name: 'Refused', message: 'no /homes/played', status: 403 },
  )
  assert.deepEqual(errorOf('my-secret', recorded), { name: 'Error', message: '<key>' })
})

test('headers of the connection aren’t kept', () => {
  const headers = new Headers({ Date: 'x', 'Set-Cookie': 'x', 'X-More': 'my-secret' })
  assert.deepEqual(keptHeaders(headers, recorded), { 'x-more': '<key>' })
})
