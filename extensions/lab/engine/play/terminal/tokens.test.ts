import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Token } from '../../types/terminal.ts'
import { Tokens } from './tokens.ts'

const text = (s: string): Token => ({ t: 'text', s })
const csi = (final: string, params: number[] = [], priv = '', mid = ''): Token => {
  return { t: 'csi', final, params, priv, mid }
}

for (const [printed, tokens, why] of [
  ['a\x07\0b\x7f\x0b\x85', [text('a'), text('b'), { t: 'ctl', c: '\n' }, text('\x85')], 'controls'],
  ['\x1b[?1049;25h\x9b31m', [csi('h', [1049, 25], '?'), csi('m', [31])], 'both forms of a CSI'],
  [
    '\x1b[38:5:9m\x1b[;2H\x1b[2 q',
    [csi('m', [38, 5, 9]), csi('H', [0, 2]), csi('q', [2], '', ' ')],
    'params',
  ],
  ['\x1b[1\nx', [{ t: 'ctl', c: '\n' }, text('x')], 'a control breaks a CSI and is read'],
  [
    '\x1b]2;a\x1bb\x07\x1b]2;a\x1bb\x1b\\',
    [0, 1].map(() => ({ t: 'osc', s: '2;a\x1bb' })),
    'both ends',
  ],
  ['\x1bPq#0\x1b\\\x1b(Bx\x1b=', [text('x'), { t: 'esc', c: '=' }], 'dropped ones'],
] as [string, Token[], string][]) {
  test(`tokens: ${why}, whole and letter by letter`, () => {
    assert.deepEqual(new Tokens().feed(printed), tokens)
    const slow = new Tokens()
    assert.deepEqual(
      [...printed].flatMap((letter) => slow.feed(letter)),
      tokens,
    )
  })
}

test('an unfinished sequence waits, and its token begins where the stream goes on', () => {
  const tokens = new Tokens()
  assert.deepEqual(tokens.feed('ab\x1b[3'), [text('ab')])
  assert.equal(tokens.used, 2)
  assert.deepEqual(tokens.feed('1m\x1b(Bc'), [csi('m', [31]), text('c')])
  const { src, starts, ends, used } = tokens
  assert.deepEqual(
    { src, starts, ends, used },
    { src: '\x1b[31m\x1b(Bc', starts: [0, 8], ends: [5, 9], used: 9 },
  )
})

test('a title without an end hides no prompt, and a database’s text begins no sequence by U+009B', () => {
  const tokens = new Tokens().feed('\x1b]0;title\n> ')
  assert.deepEqual(tokens, [text('0;title'), { t: 'ctl', c: '\n' }, text('> ')])
  assert.deepEqual(new Tokens({ eightBit: false }).feed('a\x9b2Jb'), [text('a\x9b2Jb')])
})

test('a string that never ends holds back 64 KB and no more, and a file full of them is read once', () => {
  const tokens = new Tokens()
  assert.deepEqual(tokens.feed('\x1bPbinary'), [])
  assert.deepEqual(tokens.feed('\nx'.repeat(30_000)), [])
  assert.equal(tokens.feed('\nx'.repeat(30_000)).length, 120_001)
  assert.deepEqual(tokens.feed('after'), [text('after')])
  assert.ok(new Tokens().feed('\x1b]'.repeat(2_000_000)).length === 0)
})
