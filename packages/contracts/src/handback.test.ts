import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type Handback, handbackFrom, handbackText } from './handback.ts'

test('work that left nothing is told in two lines', () => {
  assert.equal(handbackText(handbackFrom({})), 'It said: (nothing)\nCost: nothing counted.')
})

const full: Handback = {
  said: ' Drew two screens. ',
  things: [
    { id: 'design:1', kind: 'page', title: 'Home' },
    { id: 'design:2', kind: 'page', title: 'Cart' },
  ],
  opens: [
    { thing: 'design:1', link: '#/design/1' },
    { thing: 'design:9', link: '#/design/9' },
  ],
  changed: ['home.html +12 -3'],
  picture: { thing: 'design:1', path: '/p.png', alt: 'a green page', src: '/p' },
  needs: 'a logo',
  cost: 0,
}

test('everything that came of the work is told, in one order', () => {
  assert.equal(
    handbackText(full, { what: 'Drawing the shop', state: 'failed' }),
    `Drawing the shop: failed.
It said: Drew two screens.
Made: page “Home” (design:1); page “Cart” (design:2).
Opens: Home at #/design/1; design:9 at #/design/9.
Changed:
- home.html +12 -3
A picture of Home: a green page
It still needs from the person: a logo
Cost: $0.00.`,
  )
  const text = handbackText(full, { what: 'Drawing', sees: true })
  assert.match(text, /^Drawing: done\.\n/)
  assert.match(text, /\nThe picture of Home comes with this\.\n/)
})
