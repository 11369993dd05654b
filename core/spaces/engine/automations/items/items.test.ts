import assert from 'node:assert/strict'
import { test } from 'node:test'
import { entriesIn } from './feed.ts'
import { itemKey, itemsOf, itemTime } from './keys.ts'

for (const [data, keys, why] of [
  [{ count: 1, tags: ['x'], messages: [{ id: 'a' }] }, ['a'], 'the field that holds items'],
  [{ meta: ['m'], data: ['d'] }, ['m'], 'else the first list'],
  [{ text: 'one\n\n two ' }, ['one', 'two'], 'else the lines of its text'],
  [[['Tea', 3]], ['["Tea",3]'], 'a row is its cells'],
  [undefined, [], 'nothing'],
] as const) {
  test(`the items of an answer: ${why}`, () => {
    assert.deepEqual(
      itemsOf(data).map(({ key }) => key),
      keys,
    )
  })
}

test('an item keeps its key while only what is around it changes', () => {
  const message = { at: 1, by: { name: 'Ann' }, text: 'Tea?' }
  assert.equal(itemKey({ ...message, ts: '1.0', replies: 2 }), itemKey(message))
  const mail = { thread: 't', at: 1, unread: true }
  assert.equal(itemKey({ ...mail, unread: false }), itemKey(mail))
  assert.notEqual(itemKey({ ...mail, at: 2 }), itemKey(mail))
})

for (const [item, time] of [
  [{ at: 1_700_000_000 }, 1_700_000_000_000],
  [{ ts: '1700000000.5' }, 1_700_000_000_500],
  [{ at: 'no time', date: '2026-10-01' }, Date.parse('2026-10-01')],
  [{ at: 0 }, undefined],
  ['2026-10-01', undefined],
] as const) {
  test(`the time of ${JSON.stringify(item)}`, () => assert.equal(itemTime(item), time))
}

test('feeds: entries by their own ids, as plain text', () => {
  const rss = `<rss><channel><title>Tea</title>
    <item><guid isPermaLink="false">007</guid><title><![CDATA[Green <b>tea</b>]]></title>
      <link>https://a.example/7</link><pubDate>Mon, 02 Mar 2026 09:00:00 GMT</pubDate>
      <description>&lt;p&gt;It&amp;#8217;s here&lt;/p&gt;</description></item>
  </channel></rss>`
  const at = Date.UTC(2026, 2, 2, 9)
  assert.deepEqual(entriesIn(rss), [
    {
      key: '007',
      item: { title: 'Green tea', link: 'https://a.example/7', at, text: 'It’s here' },
      rank: at,
    },
  ])
  const atom = `<feed><entry><link rel="self" href="https://a.example/api"/>
    <link href="https://a.example/8"/><title>Oolong</title></entry></feed>`
  assert.deepEqual(entriesIn(atom), [
    {
      key: 'https://a.example/8',
      item: { title: 'Oolong', link: 'https://a.example/8', text: '' },
    },
  ])
  assert.equal(entriesIn('<html><p>No feed'), undefined)
})
