import assert from 'node:assert/strict'
import { test } from 'node:test'
import { part } from '../../../tests/fakes/google.ts'
import { addressesOf, addressOf, written } from './addresses.ts'
import { filesOf } from './files.ts'
import { rawMail } from './raw-mail.ts'
import { labelQ } from './search-words.ts'
import { cut, textOf } from './text-of.ts'

const html = (text: string) => part('text/html', text)

for (const [why, payload, text] of [
  [
    'plain text goes first, wherever it stands',
    { parts: [html('<b>Hi</b>'), { parts: [part('text/plain', ' Hello ä \n')] }] },
    'Hello ä',
  ],
  [
    'HTML without styles, scripts and tags',
    html('<STYLE>b{}</style ><p>Tea &amp;<br>\n milk</p><script>if (a<b) x()</SCRIPT>.'),
    'Tea &amp; milk .',
  ],
  ['a style without an end hides nothing', html('<style>b{}<p>Tea'), 'b{} Tea'],
  ['a lone sign is text', html('1 < 2'), '1 < 2'],
  ['a part without words', { mimeType: 'text/plain' }, undefined],
] as const) {
  test(`the words of a mail: ${why}`, () => assert.equal(textOf(payload as never), text))
}

test('HTML that never ends is read in one go', { timeout: 5_000 }, () => {
  for (const text of ['<style>', '<', '<script ', '</style ']) {
    textOf(html(text.repeat(300_000)))
  }
})

test('a long text is cut after its last whole letter', () => {
  assert.equal(cut('abcd', 4), 'abcd')
  assert.equal(cut('abcde', 4), 'abcd…')
  assert.equal(cut('abc😀', 4), 'abc…')
})

test('what a mail carries, without the pictures in its text', () => {
  const file = (filename: string, mimeType: string, ...headers: [string, string][]) => ({
    filename,
    mimeType,
    body: { attachmentId: 'a', size: 12 },
    headers: headers.map(([name, value]) => ({ name, value })),
  })
  const inline = ['content-disposition', 'INLINE; filename=x'] as [string, string]
  const payload = {
    parts: [
      file('Photo.JPEG', 'image/jpeg'),
      { parts: [file('plan', 'application/pdf'), file(' ', 'image/png')] },
      file('logo.png', 'image/png', inline, ['Content-Id', '<logo>']),
      file('shown.png', 'image/png', inline),
      { filename: 'odd', body: { size: 0, attachmentId: 'b' } },
    ],
  }
  assert.deepEqual(filesOf(payload), [
    { kind: 'picture', name: 'Photo.JPEG', type: 'jpeg', size: 12 },
    { kind: 'file', name: 'plan', type: 'pdf', size: 12 },
    { kind: 'picture', name: 'shown.png', type: 'png', size: 12 },
    { kind: 'file', name: 'odd', type: 'file' },
  ])
})

test('the addresses in a header, and how they are written again', () => {
  const header = '"Lee, Ann \\"A\\"" <Ann@Example.com>, grace@example.com, nobody, Alan <a@b.c>,'
  const addresses = addressesOf(header)
  assert.deepEqual(addresses, [
    { name: 'Lee, Ann "A"', email: 'ann@example.com' },
    { name: '', email: 'grace@example.com' },
    { name: 'Alan', email: 'a@b.c' },
  ])
  const again = '"Lee, Ann \\"A\\"" <ann@example.com>, grace@example.com, Alan <a@b.c>'
  assert.equal(addresses.map(written).join(', '), again)
})

for (const [value, person] of [
  [undefined, { name: 'Someone' }],
  ['Ann Lee <Ann@x.org>', { name: 'Ann Lee', handle: 'Ann@x.org' }],
  ['<ann@x.org>', { name: 'ann@x.org', handle: 'ann@x.org' }],
  ['The postmaster', { name: 'The postmaster', handle: 'The postmaster' }],
] as const) {
  test(`who sent it: ${value}`, () => assert.deepEqual(addressOf(value), person))
}

test('a mail as it is sent', () => {
  const raw = (to: string, subject: string, inReplyTo?: string) =>
    Buffer.from(rawMail({ to, subject, text: 'Ja, gern: ä', inReplyTo }), 'base64url').toString()
  assert.equal(
    raw('Jürgen <j@x.org>, ann@x.org', 'Tee für zwei', '<1@x.org>'),
    [
      'To: =?UTF-8?B?SsO8cmdlbg==?= <j@x.org>, ann@x.org',
      'Subject: =?UTF-8?B?VGVlIGbDvHIgendlaQ==?=',
      'MIME-Version: 1.0',
      'Content-Type: text/plain; charset=UTF-8',
      'Content-Transfer-Encoding: 8bit',
      'In-Reply-To: <1@x.org>',
      'References: <1@x.org>',
      '',
      'Ja, gern: ä',
    ].join('\r\n'),
  )
  assert.match(raw('ann@x.org', 'Tea'), /^To: ann@x.org\r\nSubject: Tea\r\n/)
  assert.throws(() => raw('ann@x.org\nBcc: eve@x.org', 'Tea'), { status: 400 })
  assert.throws(() => raw('ann@x.org', 'Tea', '<1>\r\nBcc: eve@x.org'), { status: 400 })
})

for (const [label, query] of [
  ['UNREAD', 'is:unread'],
  ['label:Inbox', 'in:inbox'],
  [' My  garden ', 'label:My-garden'],
] as const) {
  test(`Gmail’s words for the label ${label}`, () => assert.equal(labelQ(label), query))
}
