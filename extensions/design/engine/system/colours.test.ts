import assert from 'node:assert/strict'
import { test } from 'node:test'
import { contrast, hexOf, levelOf, rampOf } from './colours.ts'
import { fontOf, labelOf, typeLine } from './token-kinds.ts'

for (const [value, hex] of [
  [' #ABC ', '#aabbcc'],
  ['#abcd', '#aabbcc'],
  ['#11223344', '#112233'],
  ['rgb(255, 0, 128)', '#ff0080'],
  ['rgb(255 0 128 / 50%)', '#ff0080'],
  ['rgb(300, 0, .6)', '#ff0001'],
  ['hsl(0, 100%, 50%)', '#ff0000'],
  ['hsla(210deg 50% 40% / .5)', '#336699'],
  ['white', undefined],
  ['#12345', undefined],
  ['rgb(100%, 0%, 0%)', undefined],
  ['rgb(10, 20, 30%)', undefined],
  ['hsl(-10, 100%, 50%)', undefined],
] as const) {
  test(`the colour ${value}`, () => assert.equal(hexOf(value), hex))
}

test('a ramp has its colour in the middle', () => {
  const ramp = rampOf('#000000')
  assert.deepEqual(
    { first: ramp[0], last: ramp[8], all: ramp.length },
    {
      first: '#d9d9d9',
      last: '#000000',
      all: 9,
    },
  )
  assert.equal(rampOf('#336699')[4], '#336699')
})

test('contrast and its levels', () => {
  assert.equal(contrast('#000000', '#ffffff'), 21)
  assert.equal(contrast('#777777', '#ffffff'), contrast('#ffffff', '#777777'))
  assert.deepEqual([21, 4.5, 3, 1].map(levelOf), ['AAA', 'AA', 'AA large', 'low'])
})

for (const [name, label] of [
  ['--on-primary', 'On primary'],
  ['--type-body', 'Body'],
  ['--s-2', '2'],
  ['--type-', '--type-'],
] as const) {
  test(`the label of ${name}`, () => assert.equal(labelOf(name), label))
}

for (const [value, font, size, weight] of [
  ['600 24px/1.25 -apple-system, system-ui, sans-serif', 'the system font', 24, 600],
  ['bold 18px "Inter", sans-serif', 'Inter', 18, 700],
  ['700 italic 1.5px / 20px Fraunces', 'Fraunces', 1.5, 700],
  ['Georgia', 'Georgia', 16, 400],
] as const) {
  test(`the type role ${value}`, () => assert.deepEqual(fontOf(value), { font, size, weight }))
}

for (const [fonts, line] of [
  [[], 'No type yet'],
  [['the system font'], 'The system font'],
  [['Inter', 'the system font', 'Inter'], 'Inter and the system font'],
  [['the system font', 'Inter', 'Lora'], 'Inter, Lora and the system font'],
] as const) {
  test(`the fonts ${fonts.join(', ')}`, () => assert.equal(typeLine(fonts), line))
}
