import assert from 'node:assert/strict'
import { test } from 'node:test'
import { attachmentsOf } from './attachments.ts'
import { fromLink } from './place-in.ts'
import { firstLine, plainText } from './plain-text.ts'

const namers = {
  name: (id: string) => `${id}$&`,
  channel: (id: string) => (id === 'C2' ? 'general' : undefined),
}

for (const [text, plain] of [
  ['<@U1|lead> and <@U2>', '@lead and @U2$&'],
  ['<#C2> <#C2|> <#C3> <#C3|ops>', '#general #general #channel #ops'],
  ['<!here> <!channel|x> <!subteam^S1|@ops> <!subteam^S1>', '@here @channel @ops @team'],
  ['<!date^1^{date}|today><!other>', 'today'],
  [
    '<https://a.test/?b|a page> <mailto:a@b.test|a@b.test> <http://a.test>',
    'a page a@b.test http://a.test',
  ],
  ['&amp;lt;b&amp;gt; &lt;i&gt;', '&lt;b&gt; <i>'],
] as const) {
  test(`${text} in plain words`, () => assert.equal(plainText(text, namers), plain))
}

test('a text full of unfinished marks is read as quickly as any', () => {
  for (const mark of ['<!', '<@U1|', '<#C1|', '<!here|', '<!subteam^', '<http:', '<http:|']) {
    const text = mark.repeat(1_000_000 / mark.length)
    assert.equal(plainText(text, namers), text)
    assert.equal(firstLine(text).length, 80)
  }
})

test('a link names its thread’s first message', () => {
  const link = 'https://acme.slack.com/archives/C1/p1700000000000200'
  assert.deepEqual(fromLink(link), { channel: 'C1', ts: '1700000000.000200' })
  const reply = `${link}?thread_ts=1700000000.000100&cid=C1`
  assert.deepEqual(fromLink(reply), { channel: 'C1', ts: '1700000000.000100' })
  assert.equal(fromLink('https://acme.slack.com/archives/C1'), undefined)
})

test('what a message carries', () => {
  const files = [
    { mode: 'tombstone', name: 'gone.png' },
    'odd',
    { mimetype: 'image/png', original_w: 20, size: 9.6, thumb_360: 'http://a.test/x' },
    { name: 'plan.PDF', thumb_pdf: 'https://a.test/p', permalink: 'https://a.test/f' },
    {},
  ]
  const previews = [
    { service_name: 'Only a name' },
    {
      from_url: 'https://www.a.test/b',
      thumb_url: 'https://a.test/t',
      thumb_width: 4,
      thumb_height: 3,
    },
    { title: `${'x'.repeat(100)}\nmore`, service_name: 'A' },
  ]
  assert.deepEqual(attachmentsOf({ files, attachments: previews }), [
    { kind: 'picture', name: 'Picture', type: 'png', size: 10 },
    {
      kind: 'file',
      name: 'plan.PDF',
      type: 'pdf',
      thumb: 'https://a.test/p',
      link: 'https://a.test/f',
    },
    { kind: 'file', name: 'File', type: 'file' },
    {
      kind: 'link',
      name: 'a.test',
      type: 'a.test',
      thumb: 'https://a.test/t',
      width: 4,
      height: 3,
      link: 'https://www.a.test/b',
    },
    { kind: 'link', name: `${'x'.repeat(79)}…`, type: 'A' },
  ])
  assert.equal(firstLine(' <https://a.test|A page>\nmore'), 'A page')
})
