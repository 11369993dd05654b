import assert from 'node:assert/strict'
import { test } from 'node:test'
import { search } from './icon-search.ts'
import { names, SET_IDS, sets, svgOf } from './icon-sets.ts'

test('all sets are there, with samples and icons that a screen can draw', () => {
  const offered = sets()
  assert.deepEqual(
    offered.map(({ id }) => id),
    SET_IDS,
  )
  for (const { id, sample, count } of offered) {
    const icons = names(id)
    assert.deepEqual({ samples: sample.length, count }, { samples: 3, count: icons.length }, id)
    for (const name of icons) {
      assert.match(name, /^[a-z\d][a-z\d-]*$/)
      assert.match(
        svgOf(`${id}/${name}`) ?? '',
        /^<svg viewBox="[\d ]+"[^>]*>(?:(?!<svg).)+<\/svg>$/,
      )
    }
  }
})

for (const ref of ['store', 'lucide/no-such-icon', 'lucide/constructor', 'yours/store', '/store']) {
  test(`no icon ${ref}`, () => assert.equal(svgOf(ref), undefined))
}

for (const [why, query, ids, best] of [
  ['blanks are hyphens', ' Shopping Cart', ['lucide'], ['lucide/shopping-cart']],
  ['so are underscores', 'shopping_cart', ['lucide'], ['lucide/shopping-cart']],
  [
    'the whole name, its beginning, a later word, then anywhere',
    'store',
    ['lucide', 'phosphor', 'tabler'],
    [
      'lucide/store',
      'phosphor/storefront',
      'phosphor/app-store-logo',
      'tabler/building-store',
      'tabler/restore',
    ],
  ],
  ['the given order of sets', 'heart', ['tabler', 'lucide'], ['tabler/heart', 'lucide/heart']],
  ['popular ones of one set', '', ['yours', 'phosphor', 'lucide'], ['phosphor/house']],
  ['no set that ships', 'heart', ['yours'], []],
] as const) {
  test(`searching icons: ${why}`, () => {
    assert.deepEqual(search(query, ids, Math.max(best.length, 1)), best)
  })
}
