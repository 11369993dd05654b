import assert from 'node:assert/strict'
import { test } from 'node:test'
import { DEMO } from '../demo.ts'
import type { MaskRow } from '../types/index.ts'
import { Mask } from './mask.ts'
import { openTable, readMask, sealTable } from './table.ts'

const PAIRS = {
  'Tom Adams': 'Mira Solenbach',
  harbor: 'Lumenfold',
  tadams: DEMO.login,
  'İlke & Sons': 'Solen',
  '+44 (20) 7946-0958': '+1 212 555 0142',
  '7654321': '1234567',
  '12345678901234567': '76543210987654321',
}
const table = {
  rows: [
    { kind: 'value', real: Object.keys(PAIRS), demo: Object.values(PAIRS) },
    { kind: 'word', real: ['moonshot'], demo: ['project'] },
    { kind: 'chat', real: ['-1002003004'], demo: ['-1009009009'], words: 'keep' },
    { kind: 'file', real: ['aBc123xyz'], demo: ['dEmO456fil'] },
  ] satisfies MaskRow[],
}
const mask = new Mask(table)

const base64 = (text: string, encoding: BufferEncoding = 'base64') =>
  Buffer.from(text).toString(encoding)

for (const [real, demo, why] of [
  ['harbor, harbors', 'Lumenfold, harbors', 'a value is a whole word'],
  ['%40harbor %C3%A9harbor', '%40Lumenfold %C3%A9harbor', 'an escaped letter is no edge'],
  ['TOM ADAMS tom%20adams tom+adams', 'Mira Solenbach Mira%20Solenbach Mira+Solenbach', 'encoded'],
  ['İLKE & SONS', 'Solen', 'small letters can be more than capital ones'],
  ['+442079460958 442079460958', '+12125550142 12125550142', 'a phone as digits'],
  ['{"text":"hi\\nTom Adams"}', '{"text":"hi\\nMira Solenbach"}', 'after an escaped line break'],
  ['{"text":"hi\\tAdams"}', '{"text":"hi\\tAdams"}', 'the letter of an escape is no part of it'],
  [base64('{"a":"harbor??>"}'), base64('{"a":"Lumenfold??>"}'), 'in base64'],
  [
    base64('{"a":"harbor??>"}', 'base64url'),
    base64('{"a":"Lumenfold??>"}', 'base64url'),
    'in a link',
  ],
  [base64(base64('its harbor, twice')), base64(base64('its Lumenfold, twice')), 'twice in base64'],
] as const) {
  test(`${real} is shown as ${demo}: ${why}`, () => assert.equal(mask.swapText(real), demo))
}

for (const [real, demo, why] of [
  ['{"harbor": [7654321]}', '{"Lumenfold":[1234567]}', 'names and numbers too'],
  [
    '{"id": 12345678901234999, "own": 12345678901234567, "at": 1.7654321, "text": "hi\\nharbor"}',
    '{"id": 12345678901234999, "own": 76543210987654321, "at": 1.7654321, "text": "hi\\nLumenfold"}',
    'long ids aren’t rounded',
  ],
  ['{ "price" : 1.0 }\n', '{ "price" : 1.0 }\n', 'what holds no value stays as written'],
  [
    'event: a\ndata: {"a": "harbor"}\r\n\ndata: [DONE]\nharbor',
    'event: a\ndata: {"a":"Lumenfold"}\r\n\ndata: [DONE]\nLumenfold',
    'lines of JSON',
  ],
  [
    '{"login":"tadams","name":"T.","company":null,"location":"Hull"}',
    `{"login":"${DEMO.login}","name":"${DEMO.name}","company":null,"location":""}`,
    'the own profile',
  ],
  [
    '{"organizationUUID":"u","organizationName":"T","team":[{"name":"Tom","id":1}]}',
    `{"organizationUUID":"u","organizationName":"${DEMO.company}","team":[{"name":"${DEMO.company}","id":1}]}`,
    'the own account',
  ],
] as const) {
  test(`answers in demo values: ${why}`, () => assert.equal(mask.swapWords(real), demo))
}

test('words are swapped in what comes in alone', () => {
  const real = 'the moonshot of Tom Adams'
  const demo = mask.swapText(real)
  assert.deepEqual(
    [demo, mask.keepText(real), mask.unswapText(demo)],
    ['the project of Mira Solenbach', 'the moonshot of Mira Solenbach', 'the project of Tom Adams'],
  )
})

test('bytes within a value stay whole', () => {
  const key = new Uint8Array([1, 2])
  assert.deepEqual(mask.swapValue({ harbor: key }), { Lumenfold: key })
})

test('a picture of many megabytes passes', () => {
  const picture = 'iVBORw0K'.repeat(2_000_000)
  const lines = `{"picture":"${picture}","id":12345678901234999}\n{}`
  assert.ok(mask.swapWords(lines) === lines)
})

test('a row is known by its value in any form', () => {
  const phones = ['+442079460958', 442079460958, '44 20 7946 0958', '020 7946 0958']
  assert.deepEqual(
    phones.map((phone) => mask.has(phone)),
    [true, true, true, false],
  )
  assert.equal(mask.chat(-1002003004)?.words, 'keep')
  assert.deepEqual(
    [mask.chat('harbor'), mask.file('aBc123xyz'), mask.file(null)],
    [undefined, true, false],
  )
})

const value = (real: string, demo: string) => ({ kind: 'value', real: [real], demo: [demo] })
for (const [row, problem] of [
  [{ kind: 'name' }, 'its kind is chat, file, value or word'],
  [{ kind: 'value', real: 'ab', demo: ['cd'] }, 'its real and its demo values are lists of texts'],
  [{ kind: 'value', real: [], demo: [] }, 'it has no real value'],
  [
    { kind: 'value', real: ['abc'], demo: [] },
    'it has 1 real values and 0 demo values: one demo value for each',
  ],
  [value('abc', ' '), 'value 1 is empty'],
  [value('Abc ', 'abc'), 'value 1 is the same on both sides'],
  [value('a"bc', 'x'), 'value 1 has a quote, a backslash or a control character'],
  [value('ab', 'cd'), 'value 1 is shorter than three characters: too short to find safely'],
  [value('1234', 'abc'), 'value 1: a number becomes a number (an id is digits on both sides)'],
  [
    value('+44 20 7946 0958', '+44 20 7946 0959'),
    'value 1: a phone number becomes a 555 number (+1 XXX 555 01XX)',
  ],
  [value('tom@harbor.org', 'mira'), 'value 1: an address becomes an address'],
  [
    { ...value('abc', 'x'), kind: 'chat' },
    'a chat says what its words become: keep, or a stand-in',
  ],
  [{ ...value('abc', 'x'), words: 'keep' }, 'only a chat has words'],
] as const) {
  test(`a row can’t be used: ${problem}`, () => {
    assert.throws(() => new Mask({ rows: [row as unknown as MaskRow] }), {
      message: `Row 1 of the mask can’t be used: ${problem}`,
    })
  })
}

test('the version tells nothing of the real side', () => {
  const versionOf = (real: string, demo: string) =>
    new Mask({ rows: [{ kind: 'value', real: [real], demo: [demo] }] }).version
  assert.equal(versionOf('harbor', 'mira'), versionOf('haven', 'mira'))
  assert.notEqual(versionOf('harbor', 'mira'), versionOf('harbor', 'mia'))
})

test('the keychain holds the mask in a form of its own', async () => {
  const keychain = (item: string | null) => ({ get: async () => item })
  assert.equal((await readMask(keychain(sealTable(table))))?.version, mask.version)
  assert.equal(await readMask(keychain(null)), undefined)
  assert.throws(() => openTable('{"rows":[]}'), /isn’t one this version reads/)
  assert.throws(() => openTable(sealTable(null as never)), /has no rows/)
})
