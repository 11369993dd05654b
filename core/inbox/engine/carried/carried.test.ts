import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Attachment } from '#packages/engine'
import { messageOf, startInbox } from '../test-inbox.ts'
import { carriedOf, carriedWords, wordless } from './carried.ts'
import { carriedPicture } from './picture.ts'

const PICTURE: Attachment = { kind: 'picture', name: 'a.png', type: 'image/png', thumb: 'thumb' }
const FILE: Attachment = {
  kind: 'file',
  name: 'plan.pdf',
  type: 'application/pdf',
  size: 0,
  width: 5,
}

test('what a message carries is drawn from a short form', () => {
  const item = messageOf({ id: 'm-1', text: ' ', attachments: [FILE, { ...PICTURE, size: 7 }] })
  assert.deepEqual(carriedOf(item), [
    { kind: 'file', name: 'plan.pdf', type: 'application/pdf' },
    {
      kind: 'picture',
      name: 'a.png',
      type: 'image/png',
      size: 7,
      pic: '/inbox/attachments/m-1/1',
    },
  ])
  assert.equal(carriedOf(messageOf()), undefined)
  assert.deepEqual([wordless(item), wordless(messageOf({ text: '' }))], [true, false])
  const words = [[PICTURE], [FILE], [PICTURE, PICTURE, FILE], []].map((attachments) =>
    carriedWords(messageOf({ attachments })),
  )
  assert.deepEqual(words, ['A picture', 'plan.pdf', '2 pictures, 1 file', ''])
})

test('a small picture is fetched once, for all who ask', async (t) => {
  let fetches = 0
  const { inbox, within } = await startInbox(t, {
    async file(_service, _account, link) {
      fetches++
      return { bytes: Buffer.from(link), type: 'image/png' }
    },
  })
  const { id } = inbox.items.put(messageOf({ attachments: [FILE, PICTURE] }))
  const picture = (position: number) => within(() => carriedPicture(id, position))
  const both = await Promise.all([picture(1), picture(1)])
  const texts = [...both, await picture(1)].map((found) => String(found?.bytes))
  assert.deepEqual({ texts, asked: fetches }, { texts: ['thumb', 'thumb', 'thumb'], asked: 1 })
  for (const position of [0, 2, -1, 0.5, Number.NaN]) {
    assert.equal(await picture(position), undefined)
  }
  assert.equal(fetches, 1)
})

for (const [what, size, type, kept] of [
  ['of 5,000,000 bytes', 5_000_000, 'image/png', true],
  ['with a byte more', 5_000_001, 'image/png', false],
  ['without bytes', 0, 'image/png', false],
  ['that may hold scripts', 9, 'image/svg+xml', false],
] as const) {
  test(`a picture ${what} is ${kept ? 'kept' : 'refused, and not asked for again that day'}`, async (t) => {
    let fetches = 0
    const { inbox, within } = await startInbox(t, {
      async file() {
        fetches++
        return { bytes: new Uint8Array(size), type }
      },
    })
    const { id } = inbox.items.put(messageOf({ attachments: [PICTURE] }))
    for (let time = 0; time < 2; time++) {
      assert.equal(
        (await within(() => carriedPicture(id, 0)))?.bytes.length,
        kept ? size : undefined,
      )
    }
    assert.equal(fetches, 1)
  })
}
