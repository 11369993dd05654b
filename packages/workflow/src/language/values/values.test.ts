import assert from 'node:assert/strict'
import { test } from 'node:test'
import { compile } from '../compile.ts'
import { FUNCTIONS, problemsOf } from '../test-known.ts'

const TOP = [
  "const p = param('p', { description: 'P' })",
  "const read = call('web.read', { url: p })",
  'const r = { a: (await read).b }',
  'const l = [1, 2]',
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the program has the template
  'const t = `a ${p}`',
].join('; ')

function outOf(expression: string) {
  const result = compile(`${TOP}\nout(${expression})`, FUNCTIONS)
  return result.ok ? result.graph.out.value : result.error
}

const result = (...path: string[]) => ({ kind: 'result', node: 'read', path })
const literal = (value: unknown) => ({ kind: 'literal', value })
const param = { kind: 'param', name: 'p', path: [] }

for (const [expression, value] of [
  ['-5', literal(-5)],
  [`\`a\${1}\``, literal('a1')],
  [`\`\${"a"}\${""}b\${null}\``, literal('abnull')],
  [`\`\${""}\${p}\``, { kind: 'text', parts: [param] }],
  [
    `\`\${1}a\${p}\${p}\${2}\``,
    { kind: 'text', parts: [literal('1a'), param, param, literal('2')] },
  ],
  ['(await read).items[0]["title"]', result('items', '0', 'title')],
  ['await read.title', result('title')],
  ['await (await read).items', result('items')],
  ['r.a.c', result('b', 'c')],
  ['l[1]', literal(2)],
  [
    "(await read) ?? ((await read).kind ?? 'none')",
    { kind: 'first', values: [result(), result('kind'), literal('none')] },
  ],
  ['input.item', { kind: 'result', node: 'when', path: ['item'] }],
  [
    "{ p, 'b c': 1, ['constructor'.x]: 1 }",
    '2:21  A key is written as a plain name or a string: write { title: … }',
  ],
  ["{ a: 1, 'a': 2 }", '2:13  The key a is written twice: keep one'],
  ['r.c', '2:5  r has no field c: its fields are a'],
  ['r.constructor', '2:5  r has no field constructor: its fields are a'],
  ['l[5]', '2:5  l has no item 5: it holds 2'],
  [
    't.length',
    '2:5  t is text, which has no field length: read fields from results, params and items',
  ],
  ['read.a.b', '2:5  Reading a.b of read needs await: write (await read).a.b'],
  ['read', '2:5  read is a node, so its result is used with await: write await read'],
  ['await p.a', '2:5  p is a param, so it needs no await: write p.a'],
  ["await keep('x')", '2:5  await is disallowed before a function call: use function(await value)'],
  ["'a' ?? (await read)", '2:5  ?? chooses between awaited results'],
  ['p[read]', '2:7  Choosing a field by a computed name happens only in compute'],
  [
    '[1, , 2]',
    '2:5  An empty place in a list is not allowed: write a value there or remove the comma',
  ],
  [
    'typeof p',
    '2:5  typeof computes on a value, which happens only in compute: write compute((value) => typeof value, value)',
  ],
  [
    "p + 'x'",
    '2:5  + computes on values, which happens only in compute: join text with a template string, or write compute((a, b) => a + b, a, b)',
  ],
  [
    'p.trim()',
    '2:5  Calling trim computes on a value, which happens only in compute: write compute((value) => value.trim(…), value)',
  ],
  ['p?.a', '2:5  ?. is not allowed: write . instead, as in (await read).text'],
  ['new.target', '2:5  This is not valid JavaScript'],
  ['later', '2:5  There is no name later: declare it with const before using it'],
  ['raed', '2:5  There is no name raed: write read, or declare raed with const before using it'],
] as const) {
  test(`the value ${expression}`, () => {
    const got = outOf(expression)
    if (typeof value !== 'string' || typeof got !== 'string') assert.deepEqual(got, value)
    else assert.equal(got.slice(0, value.length), value)
  })
}

for (const [source, ...told] of [
  [
    'const a = b; const b = 1',
    '1:11  b is used before it is declared: move const b = … above line 1',
  ],
  ["const a = await b; const b = keep('x')"],
  [
    'if (input.by) { const x = 1 } else { const y = 1 }\nout([x, y])',
    '2:6  x is declared inside the if at line 1, and what a block declares stays in it: use x inside that block, or declare it before the if',
    '2:9  y is declared inside the else at line 1, and what a block declares stays in it: use y inside that block, or declare it before the else',
  ],
  [
    "const each = 1; const a = keep('x'); if (input.by) { const a = keep('y') }",
    '1:7  each is the name of a step: give this const another name',
    '1:60  Two nodes are named a, at lines 1 and 1: give each its own name',
  ],
  [
    "const p = param('p', { description: 'P' }); for (const x of p) keep(x)",
    '1:61  The param p is not a list: add list: true to its options',
  ],
  [
    "if (input.by == 1 || (input.by ?? 'x')) keep('x')",
    '1:5  == is not allowed: write ===',
    '1:23  ?? is not allowed in a condition: write a comparison, such as value !== null',
  ],
] as [string, ...string[]][]) {
  test(`names and conditions in ${source}`, () => assert.deepEqual(problemsOf(source), told))
}

test('a mixed condition keeps its grouping', () => {
  const compiled = compile(
    "if (input.a && !input.b || input.c > 1) keep('x')",
    {},
    { out: 'optional' },
  )
  const condition = compiled.ok ? compiled.graph.nodes[0]?.when[0]?.condition : undefined
  const [first, second] = condition?.kind === 'or' ? condition.conditions : []
  assert.deepEqual([first?.kind, second?.kind], ['and', 'compare'])
})
