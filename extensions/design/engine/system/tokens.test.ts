import assert from 'node:assert/strict'
import { test } from 'node:test'
import { NEUTRAL } from './neutral-tokens.ts'
import { varsOf } from './old-page.ts'
import { readVars, setVar, tokenProblems } from './tokens.ts'

const SHEET = `/* Ours */
@media print { :root { --ink: #000 } }
html {
  --ink: #111; /* Words */
  --paper: #fff;
  /* Not the paper’s */
  color: var(--ink);
  .card { --inner: 1px }
}

:root [data-theme='dark'] {
  --ink: #eee;
  --glow: #ff0 ;
}
`

test('a sheet’s variables, with dark values and descriptions', () => {
  assert.deepEqual(readVars(SHEET), [
    { name: '--ink', light: '#111', dark: '#eee', about: 'Words' },
    { name: '--paper', light: '#fff' },
    { name: '--glow', light: '#ff0', dark: '#ff0' },
  ])
  assert.deepEqual(readVars(':root { --ink: #111'), [])
  assert.deepEqual(
    readVars(NEUTRAL).find(({ name }) => name === '--on-primary'),
    {
      name: '--on-primary',
      light: '#ffffff',
      dark: '#141414',
      about: 'Words on the main action',
    },
  )
})

for (const [why, css, problem] of [
  ['sound', NEUTRAL, undefined],
  ['cut off', ':root {\n  --ink: #111', 'src/tokens.css isn’t valid CSS: Unclosed block on line 1'],
  [
    'its only :root stands in an at-rule',
    '@media print { :root { --ink: #000 } }',
    'src/tokens.css needs a :root { … } block with the light values.',
  ],
  [
    'without a dark block',
    ':root { --ink: #000 }',
    'src/tokens.css needs a [data-theme="dark"] { … } block with the dark values of the same names.',
  ],
  [
    'dark names without a light value',
    SHEET,
    'src/tokens.css: the dark block has --glow, which the light block doesn’t; give every dark name a light value too.',
  ],
] as const) {
  test(`the form of a sheet: ${why}`, () => {
    assert.deepEqual(tokenProblems(css), problem ? [problem] : [])
  })
}

test('setting a variable keeps all else as it was written', () => {
  assert.equal(setVar(SHEET, 'ink', { light: '#222' }), SHEET.replace('#111;', '#222;'))
  assert.equal(setVar(SHEET, '--ink', { dark: '#ddd' }), SHEET.replace('#eee;', '#ddd;'))
  assert.equal(
    setVar(SHEET, 'paper', { dark: '#000' }),
    SHEET.replace('#ff0 ;\n', '#ff0 ;\n  --paper: #000;\n'),
  )
  assert.equal(
    setVar(':root {\n  --ink: #111;\n}\n', 'ink', { dark: '#eee' }),
    ':root {\n  --ink: #111;\n}\n[data-theme="dark"] {\n  --ink: #eee;\n}\n',
  )
  assert.equal(setVar('', 'ink', { light: 'red' }), NEUTRAL.replace('#1c1c1b', 'red'))
})

test('a name can’t bring rules of its own into the sheet', () => {
  for (const name of ['x: red } body { color', 'a b', '--', 'ink;']) {
    assert.throws(() => setVar(SHEET, name, { light: 'red' }), { status: 400 }, name)
  }
  assert.throws(() => setVar(':root {', 'ink', { light: 'red' }), { status: 400 })
})

test('the variables of an old page', () => {
  const page = `<style>:root, .a { --ink: #111; @media print { --ink: #000; --gap: 4px } }
    body { --own: 1px }</style><svg><style>:root { --ink: red; --line: 1px }</style></svg>
    <template><style>:root { --later: 1px }</style></template>`
  assert.deepEqual(varsOf(page), [
    { name: '--ink', value: '#111' },
    { name: '--gap', value: '4px' },
    { name: '--line', value: '1px' },
  ])
  assert.deepEqual(varsOf('<style>:root { --ink: #111; } }</style>'), [])
})
