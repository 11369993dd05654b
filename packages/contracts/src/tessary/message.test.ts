/*
 * Follows a message record from the check on arrival, through the way its files travel, to the
 * reactions and delivery marks drawn from it. The records are signed by one device key, and tests
 * differ in the fields they give or in what they change after signing. Checks stop at the first
 * fault, so an expected result also tells which earlier checks the record passed.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { marksOf } from './delivery-marks.ts'
import { makeDeviceKey } from './device-keys.ts'
import { ATTACH_BYTES, PART_BYTES, WORDS_BYTES } from './limits.ts'
import { fileHashOf, type MessageFields, type MessageRecord, makeMessage } from './message.ts'
import { checkMessage, isMessagePart } from './message-check.ts'
import { addPart, inlineFile, inlineOf, wireOf } from './message-files.ts'
import { reactionAfter, reactionsOf } from './reactions.ts'

const mac = makeDeviceKey()
const GROUP = 'a'.repeat(64)
const ID = 'b'.repeat(64)

/**
 * Changes go in before the record is made, so its id fits them. That is why a record with a
 * stranger’s device gets past the id check and fails on the device.
 */
function written(fields: Partial<MessageFields> = {}): MessageRecord {
  const message = { from: 'ada', device: mac.public.id, to: 'bob', at: 5, words: 'Hi' }
  return makeMessage(mac.secret, { ...message, ...fields })
}

/**
 * Size and hash both belong to the three bytes of "abc".
 */
const file = { name: 'a.txt', type: 'text/plain', size: 3, hash: fileHashOf(Buffer.from('abc')) }
const files = [file]
/**
 * Signed once and then spread with changes in the table, which leaves the old id and signature on
 * altered contents.
 */
const whole = written({ files, reply: { id: ID, from: 'bob', words: 'Are you there?' } })
const press = { label: 'Open', link: 'https://example.org/a' }
const notice = { title: 'Built', text: 'It took a minute.', press }
/**
 * An empty emoji takes a reaction back. A bare "1" consists of allowed characters but shows
 * nothing by itself; the keycap passes because it ends in the enclosing mark U+20E3.
 */
const reacted = (emoji: string) => written({ words: '', react: { id: ID, emoji } })
/**
 * In the link with an "@", what stands before it is a user name and the host is what follows, so
 * it is refused although it is https.
 */
const noticed = (change: object) => written({ words: '', notice: { ...notice, ...change } })

// Changed words give "id", but a changed file or quote gives "signature": the id doesn’t cover
// those two, only the signature does. An "é" takes two bytes, so half of WORDS_BYTES of them fills
// the limit exactly, while one quoted letter beside full words is a byte too many.
for (const [name, record, result] of [
  ['with a file and a quote', whole, 'ok'],
  ['of files alone', written({ words: '', files }), 'ok'],
  ['of blanks and a file', written({ words: ' ', files }), 'shape'],
  ['without a word', written({ words: '' }), 'shape'],
  ['as long as can be', written({ words: 'é'.repeat(WORDS_BYTES / 2) }), 'ok'],
  [
    'too long with what it quotes',
    written({ words: 'a'.repeat(WORDS_BYTES), reply: { id: ID, from: 'bob', words: 'b' } }),
    'shape',
  ],
  ['to a group', written({ to: GROUP, group: { seq: 1, head: GROUP } }), 'ok'],
  ['to a group, against no record', written({ to: GROUP }), 'shape'],
  ['to a friend, against a group’s record', written({ group: { seq: 1, head: GROUP } }), 'shape'],
  ['with a file in another folder', written({ files: [{ ...file, name: '../a' }] }), 'shape'],
  ['with a file too big', written({ files: [{ ...file, size: ATTACH_BYTES + 1 }] }), 'shape'],
  ['with other words than it was named for', { ...whole, words: 'Ho' }, 'id'],
  ['with another file than was signed', { ...whole, files: [{ ...file, name: 'b' }] }, 'signature'],
  ['with another quote than was signed', { ...whole, reply: undefined }, 'signature'],
  ['of a stranger’s device', written({ device: 'c'.repeat(32) }), 'device'],
  ['that is a flag', reacted('🇨🇭'), 'ok'],
  ['that is a family', reacted('👨‍👩‍👧'), 'ok'],
  ['that is a keycap', reacted('1️⃣'), 'ok'],
  ['that takes a reaction back', reacted(''), 'ok'],
  ['that is a digit for an emoji', reacted('1'), 'shape'],
  ['that is a word for an emoji', reacted('👍ok'), 'shape'],
  ['that says something beside its emoji', written({ react: { id: ID, emoji: '👍' } }), 'shape'],
  ['that is a notice', noticed({}), 'ok'],
  ['that is a notice of two lines', noticed({ title: 'a\nb' }), 'shape'],
  [
    'that is a notice with a name in its link',
    noticed({ press: { ...press, link: 'https://bank.example@evil.example/' } }),
    'shape',
  ],
  [
    'that is a notice with a script',
    noticed({ press: { ...press, link: 'javascript:alert(1)' } }),
    'shape',
  ],
] as const) {
  // JSON leaves out keys that are undefined, so the record with `reply: undefined` arrives with no
  // quote at all.
  test(`a message ${name}: ${result}`, () => {
    // As it comes over the link.
    const checked = checkMessage(JSON.parse(JSON.stringify(record)), [mac.public])
    assert.equal(checked.ok ? 'ok' : checked.why, result)
  })
}

test('files travel beside the words as long as they fit, others in parts', () => {
  // Each file is filled with a byte of its own, so their hashes differ.
  const bytes = [600, 1024, 100].map((kib, place) => Buffer.alloc(kib * 1024, place + 1))
  const record = written({
    words: 'a'.repeat(1024 * 1024),
    files: bytes.map((data) => ({ ...file, size: data.length, hash: fileHashOf(data) })),
  })
  const { data, parts } = wireOf(record, new Map(bytes.entries()))
  // The words take 1024 KiB. The first file would make that 1624 and the second 2048, both over
  // INLINE_MOST. A file that is passed over adds nothing to the total, so the third comes to 1124
  // and fits.
  assert.deepEqual([...inlineOf(record)], [2])
  assert.deepEqual(
    parts.map((part) => part.file),
    [0, 1],
  )
  assert.deepEqual(inlineFile(record, data, 2), new Uint8Array(bytes[2] ?? []))
  // A file that comes in parts is no fault here: the answer is nothing, before its empty place in
  // the data is even read.
  assert.equal(inlineFile(record, data, 0), undefined)
  // "AAAA" decodes to three bytes where the record promises 100 KiB. The next case fails sooner,
  // as the list must have one place for each file, also for those sent in parts.
  assert.equal(inlineFile(record, ['', '', 'AAAA'], 2), 'bad')
  assert.equal(inlineFile(record, data?.slice(1), 2), 'bad')
})

test('a file is whole once its last part came, in whichever order', () => {
  // Counts from 0 to 250 and starts over, which gives the first two parts different bytes; the
  // swap below depends on that.
  const bytes = new Uint8Array(ATTACH_BYTES).map((_, place) => place % 251)
  const big = { ...file, size: bytes.length, hash: fileHashOf(bytes) }
  const record = written({ files: [big] })
  const [first, second, last] = wireOf(record, new Map([[0, bytes]])).parts
  assert.ok(first && second && last)
  assert.deepEqual(
    [first, second, last].map((part) => [part.at, isMessagePart(part)]),
    [
      [0, true],
      [PART_BYTES, true],
      [2 * PART_BYTES, true],
    ],
  )
  const parts = new Map<number, Uint8Array>()
  assert.equal(addPart(big, parts, last), 'kept')
  // Refused by its length before it is stored, so the map still holds just the last part.
  assert.equal(addPart(big, parts, { ...second, data: 'AAAA' }), 'bad')
  assert.equal(addPart(big, parts, second), 'kept')
  // The second part’s bytes have the right length for the first place, so only the hash of the
  // joined file gives them away. addPart stores a part before it checks that hash, hence the copy
  // of the map.
  assert.equal(addPart(big, new Map(parts), { ...first, data: second.data }), 'bad')
  const joined = addPart(big, parts, first)
  assert.ok(typeof joined !== 'string' && Buffer.from(bytes).equals(joined))
})

test('a person has one reaction on a message, the newest', () => {
  const react = (from: string, at: number, emoji: string) =>
    written({ from, at, words: '', react: { id: ID, emoji } })
  // Out of order on purpose: dan’s comes first in the list but is the latest, so he ends up last
  // in `who`. Ada’s 👍 at 4 replaces her 🎉 at 1, and fay’s empty one at 7 removes hers, which
  // leaves three 👍 and two 🎉.
  const records = [
    react('dan', 9, '👍'),
    react('ada', 1, '🎉'),
    react('bob', 2, '👍'),
    react('cleo', 3, '🎉'),
    react('ada', 4, '👍'),
    react('eve', 5, '🎉'),
    react('fay', 6, '🎉'),
    react('fay', 7, ''),
    written(),
  ]
  assert.deepEqual(
    reactionsOf(records, 'ada'),
    new Map([
      [
        ID,
        [
          { emoji: '👍', count: 3, mine: true, who: ['bob', 'ada', 'dan'] },
          { emoji: '🎉', count: 2, mine: false, who: ['cleo', 'eve'] },
        ],
      ],
    ]),
  )
  // Choosing the emoji that ada already has gives the empty one, which takes it back; another
  // emoji replaces it.
  assert.deepEqual(
    ['👍', '🎉'].map((emoji) => reactionAfter(records, 'ada', ID, emoji)),
    ['', '🎉'],
  )
})

const went = (who: string, state: 'going' | 'reached' | 'read', at = 0) => ({ who, state, at })

// `to` is keyed by device, but rows are by person unless `self` is set. The furthest state among a
// friend’s devices counts, with its earliest time: read at 6 and at 5 shows 5. The writer’s own
// devices get rows only when `self` is set.
for (const [name, to, self, marks] of [
  ['nobody', {}, false, undefined],
  ['the writer’s own devices', { m: went('ada', 'read', 3) }, false, undefined],
  [
    'one of a friend’s devices',
    { m: went('ada', 'read', 3), b1: went('bob', 'reached', 4), off: went('bob', 'going') },
    false,
    { look: 'two', rows: [{ id: 'bob', state: 'has', at: 4 }] },
  ],
  [
    'a friend who read it twice',
    { b1: went('bob', 'read', 6), b2: went('bob', 'read', 5) },
    false,
    { look: 'read', rows: [{ id: 'bob', state: 'read', at: 5 }] },
  ],
  [
    'friends who are off, and on',
    { off: went('bob', 'going'), c1: went('cleo', 'going') },
    false,
    {
      look: 'one',
      rows: [
        { id: 'bob', state: 'held' },
        { id: 'cleo', state: 'going' },
      ],
    },
  ],
  [
    'two devices of one’s own',
    { m: went('ada', 'read', 3), p: went('ada', 'going') },
    true,
    {
      look: 'two',
      rows: [
        { id: 'm', state: 'read', at: 3 },
        { id: 'p', state: 'going' },
      ],
    },
  ],
] as const) {
  test(`the marks of a message to ${name}`, () => {
    const off = (device: string) => device === 'off'
    // Both `off` and `c1` are owed the message, so it is being off that turns "going" into "held".
    assert.deepEqual(marksOf({ to, self, me: 'ada', owed: ['off', 'c1'], off }), marks)
  })
}
