import assert from 'node:assert/strict'
import { test } from 'node:test'
import { directives } from './directives.ts'
import { guard } from './guard.ts'
import { type DrawState, EMPTY } from './state.ts'

const screens: DrawState = { ...EMPTY, folder: '/home/ada/Design/Shop' }
const svg: DrawState = { ...screens, kind: 'svg' }

for (const [state, name, args, refused] of [
  [screens, 'write_file', { path: '/src/screens/Home.tsx' }, undefined],
  [screens, 'edit_file', { path: '/home/ada/Design/Shop/src/tokens.css' }, undefined],
  [screens, 'write_file', { path: 'src/main.tsx' }, 'src/main.tsx'],
  [screens, 'write_file', { path: 'src/../design.json' }, 'design.json'],
  [screens, 'delete_file', { path: '../other/src/a.tsx' }, '../other/src/a.tsx'],
  [svg, 'write_file', { path: 'mark.SVG' }, undefined],
  [svg, 'write_file', { path: 'art/mark.svg' }, 'art/mark.svg'],
  [svg, 'write_file', { path: '.hidden.svg' }, '.hidden.svg'],
  [svg, 'delete_file', { path: 'design.json' }, 'design.json'],
  [screens, 'call', { name: 'design.look' }, undefined],
  [screens, 'call', { name: ' design.build' }, 'design.build'],
  [screens, 'fetch', { url: 'https://a.test' }, 'nothing is downloaded'],
] as const) {
  test(`${name} ${JSON.stringify(args)} ${refused ? 'is refused' : 'runs'}`, () => {
    const answer = guard({ id: '1', name, args }, state)
    if (!refused) assert.equal(answer, undefined)
    else assert.ok(answer?.includes(refused), answer)
  })
}

test('only an open draw reads outside its folder and answers questions', () => {
  const open = directives({ ...screens, open: true })
  assert.match(open, /Read anything you need on this /)
  assert.match(open, /starting “Answer:”/)
  assert.doesNotMatch(directives(screens), /Answer:|Read anything/)
})
