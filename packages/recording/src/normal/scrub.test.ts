import assert from 'node:assert/strict'
import { mkdtempSync, realpathSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, before, test } from 'node:test'
import type { Mask } from '../types/index.ts'
import { scrubText, scrubValue, unscrubText } from './scrub.ts'

const person = process.env.HOME
before(() => (process.env.HOME = '/home/ada'))
after(() => (process.env.HOME = person))

const letters = (count: number) => 'aB3'.repeat(count).slice(0, count)

for (const [text, clean] of [
  [`x sk-or-v1-${letters(16)}.`, 'x <key>.'],
  [`sk-ant-${letters(16)} sk-${letters(19)}`, `<key> sk-${letters(19)}`],
  [`/bot123456:AA${letters(30)}/send`, '/bot<key>/send'],
  [`{"text":"hi\\nghp_${letters(20)}"}`, '{"text":"hi\\n<key>"}'],
  ['Authorization: Bearer abc.def-123456', 'Authorization: Bearer <key>'],
  ['Basic dXNlcjpwYXNz, a token representing one', 'Basic <key>, a token representing one'],
  ['my-own-secret-2 my-own-secret', '<key> <key>'],
  ['/home/ada/work, /Users/ada, /home/adam', '/Users/<user>/work, /Users/<user>, /home/adam'],
] as const) {
  test(`kept as ${clean}`, () => {
    assert.equal(scrubText(text, { secrets: ['my-own-secret', 'my-own-secret-2', 'x'] }), clean)
  })
}

test('a home behind a link is taken out by both its paths, and given back', () => {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'scrub-')))
  const home = join(folder, 'link')
  symlinkSync(folder, home)
  assert.equal(scrubText(`${home}/a ${folder}/b`, { home }), '<home>/a <home>/b')
  assert.equal(
    unscrubText('<home>/a /Users/<user>/b <key>', { home: '/$&' }),
    '/$&/a /home/ada/b <key>',
  )
  rmSync(folder, { recursive: true })
})

test('a key typed meanwhile is taken out too', () => {
  const secrets: string[] = []
  const options = {
    get secrets() {
      return secrets
    },
  }
  assert.equal(scrubText('late-key', options), 'late-key')
  secrets.push('late-key')
  assert.equal(scrubText('late-key', options), '<key>')
})

test('secret-named members keep their place, not their value', () => {
  const value = {
    password: 'x',
    token: { id: 7 },
    key: null,
    'api-key': 5,
    more: ['/home/ada', { toJSON: 'a name like others', secret: 'x' }],
  }
  const clean = { password: '<key>', token: { id: 7 }, key: null, 'api-key': '<key>' }
  const more = ['/Users/<user>', { toJSON: 'a name like others', secret: '<key>' }]
  assert.deepEqual(scrubValue(value, {}), { ...clean, more })
})

test('a mask changes texts, names and numbers', () => {
  const toDemo = (text: string) => text.replaceAll('Ada', 'Mira')
  const mask = { swapText: toDemo, keepText: toDemo, swapNumber: (n: number) => n + 1 }
  const options = { mask: mask as unknown as Mask }
  assert.deepEqual(scrubValue({ Ada: ['Ada', 1] }, options), { Mira: ['Mira', 2] })
})
