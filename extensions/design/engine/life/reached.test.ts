import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testFolder } from '../test-folder.ts'
import { reached } from './reached.ts'

test('the screens that a change reaches', (t) => {
  const screens = ['Menu', 'Home', 'About', 'Cart'].map((base) => ({
    id: base.toLowerCase(),
    name: base,
    file: `src/screens/${base}.tsx`,
    states: [],
  }))
  const dir = testFolder(t, {
    'design.json': JSON.stringify({ screens }),
    'src/data/dishes.json': '[]',
    'src/components/Price.tsx': 'export function Price() {}',
    'src/components/Card.tsx': `import { Price } from './Price'`,
    'src/components/Shelf.tsx': `import dishes from '../data/dishes.json'\nimport { Card } from "./Card"`,
    'src/screens/Home.tsx': `import { Shelf } from '../components/Shelf'`,
    'src/screens/Menu.tsx': `import { Card } from '../components/Card.tsx'`,
    'src/screens/About.tsx': 'Price and Card are only words here',
    'src/screens/Cart.tsx': '',
    'src/screens/Cart.phone-app.tsx': `import dishes from '../data/dishes.json'`,
  })

  for (const [changed, ids, why] of [
    [['src/base.css'], ['menu', 'home', 'about', 'cart'], 'every screen has the shared styles'],
    [
      ['src/screens/Cart.phone-app.css', 'src/screens/Menu.tsx'],
      ['menu', 'cart'],
      'their own files',
    ],
    [['src/components/Price.tsx'], ['menu'], 'through one component, not through two'],
    [['src/components/Card.phone-app.tsx'], ['menu', 'home'], 'a file for one kind of device'],
    [['src/data/dishes.json'], ['home', 'cart'], 'content, and components that show it'],
    [['src/screens/old/Menu.tsx', 'README.md'], [], 'no screen’s file'],
  ] as const) {
    assert.deepEqual(reached(dir, [...changed]), ids, why)
  }
})
