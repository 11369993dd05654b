import assert from 'node:assert/strict'
import { test } from 'node:test'
import { contrastProblems } from './contrast-problems.ts'
import { NEUTRAL } from './neutral-tokens.ts'
import { setVar } from './tokens.ts'

const sheet = (light: string, dark = '') => `:root { ${light} } [data-theme="dark"] { ${dark} }`

for (const [why, css, lines] of [
  ['the default tokens', NEUTRAL, []],
  [
    'just short of it',
    sheet('--ink: #777777; --paper: #ffffff'),
    ['Ink on Paper is 4.4:1 in light, under AA', 'Ink on Paper is 4.4:1 in dark, under AA'],
  ],
  ['just enough', sheet('--ink: #767676; --paper: #fff'), []],
  [
    'dark words on the light paper',
    sheet('--ink: #000; --paper: #fff', '--ink: #eee'),
    ['Ink on Paper is 1.1:1 in dark, under AA'],
  ],
  ['a colour that can’t be read', sheet('--on-primary: #fff; --primary: var(--brand)'), []],
  ['a broken sheet', ':root { --ink: #777; --paper: #777', []],
] as const) {
  test(`contrast of ${why}`, () => {
    assert.deepEqual(
      contrastProblems(css).map(({ line }) => line),
      lines,
    )
  })
}

test('the fix changes what needs the smaller change', () => {
  const fixes = contrastProblems(
    sheet(
      '--ink: #777; --paper: #fff; --on-primary: #fff; --primary: #2a9d8f; --ink-soft: #808080; --surface: #808080',
    ),
  ).map(({ fix }) => fix.label)
  assert.deepEqual(fixes.slice(0, 3), ['Darken Ink', 'Darken Primary', 'Darken Ink soft'])
})

test('every fix mends its problem', () => {
  for (const ground of ['#000000', '#757575', '#777777', '#2a9d8f', '#ff0000', '#ffffff']) {
    for (const words of ['#000000', '#767676', '#e9c46a', '#ffffff']) {
      let css = sheet(`--ink: ${words}; --paper: ${ground}`, `--ink: ${words}; --paper: ${ground}`)
      for (const { fix } of contrastProblems(css)) {
        css = setVar(css, fix.name, { [fix.theme]: fix.value })
      }
      assert.deepEqual(contrastProblems(css), [], `${words} on ${ground}`)
    }
  }
})
