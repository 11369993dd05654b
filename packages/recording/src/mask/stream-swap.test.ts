import assert from 'node:assert/strict'
import { test } from 'node:test'
import { Mask } from './mask.ts'
import { StreamSwap } from './stream-swap.ts'

const mask = new Mask({
  rows: [{ kind: 'value', real: ['Tom Adams', 'harbor'], demo: ['Mira Solenbach', 'Lumenfold'] }],
})

const event = (content: string, index = 0) =>
  `data: ${JSON.stringify({ choices: [{ index, delta: { role: 'a', content } }] })}`

/** What goes on after each line, and at the end. */
function swapped(lines: string[]): string[] {
  const swap = new StreamSwap(mask)
  return [...lines.map((line) => swap.push(line, true)), swap.end()]
}

for (const [why, pieces, shown] of [
  ['a value in two pieces stands in the first', ['by Tom', ' Adams.'], ['by Mira Solenbach', '.']],
  ['an encoded one', ['by tom%2', '0adams.'], ['by Mira%20Solenbach', '.']],
  ['a value in three', ['har', 'bo', 'r!'], ['Lumenfold', '', '!']],
  ['a word that only begins like one', ['the har', 'vest'], ['the har', 'vest']],
  ['a value goes on as a longer word', ['harbor', 's '], ['harbor', 's ']],
  ['after a line break in a tool’s arguments', ['"\\nHar', 'bor"'], ['"\\nLumenfold', '"']],
] as const) {
  test(`a streamed text: ${why}`, () => {
    const came = swapped(pieces.map((piece) => event(piece)))
    const whole = shown.map((piece) => `${event(piece)}\n`).join('')
    assert.deepEqual(came, [...pieces.slice(1).map(() => ''), whole, ''])
  })
}

test('a value at a piece’s end is held until its own text goes on', () => {
  const lines = [event('a harbor'), event('other text', 1), '', event(' b')]
  const demo = [event('a Lumenfold'), event('other text', 1), '', event(' b')]
  assert.deepEqual(swapped(lines), ['', '', '', `${demo.join('\n')}\n`, ''])
  assert.deepEqual(swapped(lines.slice(0, 1)), ['', `${event('a Lumenfold')}\n`])
})

test('what holds no value goes on at once, byte for byte', () => {
  const lines = ['event: x', 'data: { "delta" : { "text" : "hi " }, "n": 1.0 }\r', ': wait']
  assert.deepEqual(swapped(lines), [...lines.map((line) => `${line}\n`), ''])
})

test('fields beside the text are swapped as ever', () => {
  const [demo] = swapped(['data: {"harbor":1,"delta":{"model":"harbor","text":"x "}}\r'])
  assert.equal(demo, 'data: {"Lumenfold":1,"delta":{"model":"Lumenfold","text":"x "}}\r\n')
})
