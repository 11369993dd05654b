import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { Ids } from '#packages/store'
import { library } from '../library/library.ts'
import { testMedia } from '../test-media.ts'
import type { LibraryItem } from '../types/item.ts'
import type { FeedAsk } from '../types/view.ts'
import { feedNext } from './feed.ts'
import { interests } from './interests.ts'
import { offersOf } from './offers-of.ts'

/* Fingerprints of which each pair differs in half of its bits; `near` differs from `a` in 4, `like` in 16. */
const HASHES = {
  a: '0000000000000000',
  near: '000000000000000f',
  like: '000000000000ffff',
  b: 'aaaaaaaaaaaaaaaa',
  c: 'cccccccccccccccc',
  d: 'f0f0f0f0f0f0f0f0',
}

const PHOTO: LibraryItem = { id: 'it-1', kind: 'image', path: 'a.jpg', at: 1 }

/** A Library of these pictures. Chance gives the same number each time, which is 0 unless it is set. */
async function feedAt(t: TestContext, hashes: Record<string, string | undefined> = HASHES) {
  const { here } = await testMedia(t)
  here(() => {
    for (const [id, phash] of Object.entries(hashes)) put({ id, phash })
  })
  t.after(() => Ids.use(null))
  return {
    put: (item: Partial<LibraryItem> & { id: string }) => here(() => put(item)),
    next(ask: FeedAsk, chance = 0) {
      Ids.use({ bytes: (count) => new Uint8Array(count).fill(Math.floor(chance * 256)) })
      const pool = Object.keys(hashes)
      return here(() => feedNext({ pool, ...ask }))
    },
  }
}

function put(item: Partial<LibraryItem> & { id: string }) {
  library().put({ ...PHOTO, path: `${item.id}.jpg`, ...item })
}

test('the feed shows what is in the grid and wasn’t seen, each once', async (t) => {
  const { put, next } = await feedAt(t)
  put({ id: 'trashed', state: 'trash' })
  put({ id: 'original', hidden: true })
  put({ id: 'song', kind: 'sound' })
  const pool = ['a', 'a', 'trashed', 'original', 'song', 'gone', 'b', 'c']
  assert.deepEqual((await next({ pool, seen: ['b'] })).toSorted(), ['a', 'c'])
  assert.deepEqual([await next({ pool: [] }), await next({ pool, seen: pool })], [[], []])

  const many = Array.from({ length: 30 }, (_, at) => `it-${at}`)
  for (const id of many) put({ id })
  for (const [n, length] of [
    [2, 2],
    [0, 6],
    [-3, 1],
    [50, 20],
  ] as const) {
    assert.equal((await next({ pool: many, n })).length, length, `${n} asked for`)
  }
})

test('without a liked item it shows what differs, and near copies last', async (t) => {
  const { next } = await feedAt(t)
  assert.equal((await next({})).at(-1), 'near')
  // It is like something seen a moment ago.
  assert.deepEqual(await next({ pool: ['b', 'd', 'a'], seen: ['near'] }), ['b', 'd', 'a'])
})

test('it draws near what is liked, and away from what was passed over', async (t) => {
  const { put, next } = await feedAt(t)
  const pos = [{ id: 'a', w: 1 }]
  const pool = ['b', 'c', 'like', 'd']
  assert.equal((await next({ pool, pos }))[0], 'like')
  // Two of ten are something else.
  assert.notEqual((await next({ pool, pos }, 0.8))[0], 'like')
  put({ id: 'alike', phash: 'ffff000000000000' })
  const alike = ['like', 'alike']
  assert.deepEqual(await next({ pool: alike, pos }), alike)
  assert.equal((await next({ pool: alike, pos, neg: [{ id: 'like', w: 5 }] }))[0], 'alike')
})

test('sometimes one comes first of which nobody knows what it looks like', async (t) => {
  const { next } = await feedAt(t, { ...HASHES, new: undefined })
  assert.deepEqual(
    [(await next({ n: 1 }))[0], (await next({ n: 1 }, 0.2))[0] === 'new'],
    ['new', false],
  )
})

test('liked items make three interests at most', () => {
  const weightsOf = (...liked: [phash: string, w: number][]) => {
    const prints = liked.flatMap(([phash, w]) =>
      offersOf([{ ...PHOTO, phash }]).map(({ print }) => ({ print, w })),
    )
    return interests(prints).map(({ weight }) => weight)
  }
  const { a, b, c, like } = HASHES
  assert.deepEqual(weightsOf([a, 3], [b, 2], [like, 1]), [4, 2])
  // Too far from “b” for its interest, and there is no room for a fourth.
  const fourth = 'aaaaaaaaaa555555'
  assert.deepEqual(weightsOf([b, 2], [fourth, 1]), [2, 1])
  assert.deepEqual(weightsOf([a, 9], [b, 8], [c, 7], [fourth, 1]), [9, 9, 7])
})

test('a photo and a video of strong colours are of one interest', () => {
  // As they were read of one picture: they differ in 18 bits.
  const phash = 'a11f7ca30e7d8f20'
  const frame = 'a12a5789227fcf2a'
  const vhash = [frame, frame, frame].join()
  const offers = offersOf([
    { ...PHOTO, phash },
    { ...PHOTO, kind: 'video', phash: frame, vhash },
  ])
  assert.equal(interests(offers.map(({ print }) => ({ print, w: 1 }))).length, 1)
})
