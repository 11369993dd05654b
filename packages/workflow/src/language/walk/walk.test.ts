import assert from 'node:assert/strict'
import { test } from 'node:test'
import { compile } from '../compile.ts'
import { EVENTS, FUNCTIONS } from '../test-known.ts'

const ITSELF = "uses its own result: a node cannot need itself, so use another node's result"

for (const [source, ...told] of [
  ["let x = 'a' + 1", '1:1  let is not allowed: write const, and give each name only once', '1:9'],
  ['const a = 1, b = 2', '1:14  Declare one name per const: write const a = …; then const b = …;'],
  [
    'const a = 1; a = 2',
    '1:14  Reassigning a is not allowed: give the new value its own name with const',
  ],
  [
    'input.n++',
    '1:1  Changing a value in place is not allowed: give the new value its own name with const',
  ],
  ['let a', '1:1', '1:5  const a needs a value: write const a = …'],
  [
    "const [item] = when({ every: '1h' })",
    '1:7  Destructuring is not allowed: write const read = …, then use (await read).field',
  ],
  [
    "const { item: x } = when({ source: 'files' })",
    '1:7  Take the input as it is named: write const { item } = when(…)',
  ],
  [
    "const { source } = when({ source: 'files' })",
    '1:9  The input has no field source: write const got = when(…), then (await got).items',
  ],
  [
    'return 1',
    '1:1  return is allowed only at the end of the function given to each: the result is given with out(value)',
  ],
  [
    'while (true) { let x }',
    '1:1  A while loop is not allowed: write for (const item of list) { … }',
  ],
  ['export const a = 1', '1:1  export is not allowed: the result is given with out(value)'],
  [
    "'use strict'",
    '1:1  This line does nothing the program can run: write a const, a step such as call(…), an if, a for, or out(…)',
  ],
  [
    "keep('a'); keep('b')",
    '1:12  Two nodes on line 1 are both named keep-1: give each a name with const, as in const name = keep(…)',
  ],
  [
    "const a = keep('x'), c = keep('y'); keep('z').after(await a).after(await c, a)",
    '1:22',
    '1:37  .after is written once per node: put every name in one, as .after(await a, await b)',
    '1:77  .after takes awaited node names only: write .after(await name)',
  ],
  ["keep('x').after()", '1:1  .after needs at least one node: write .after(await name)'],
  [
    "const r = keep('x').then(f); notify(r.x)",
    '1:11  A step is followed only by .after: remove .then(…)',
  ],
  ["const a = call('web.read', { url: (await a).n })", `1:7  a ${ITSELF}`],
  ['const r = each((await r).items, (x) => x.text)', `1:7  r ${ITSELF}`],
  [
    "const a = keep('x'); (await a).b",
    '1:22  await a on its own orders nothing: write .after(await a) on the node that must wait for it',
  ],
  [
    "for (const x of ['a']) keep(x); for (const y of ['a']) keep(y)",
    '1:33  Two loops on line 1 are both named for-1: put each loop on its own line',
    '1:56',
  ],
  [
    "for (let x of ['a']) { out(x) }",
    '1:6  The item of a loop is declared with const: write for (const item of list)',
    '1:24  out is allowed only at the top level: move it out of the if or for, to the end',
  ],
  [
    "if (input.by) { const p = param('p', { description: 'P' }) }",
    '1:27  param is allowed only at the top level: move it out of the if or for, to the top',
  ],
  ["out('a', 'b')", '1:1  out takes one value: write out(await summary)'],
  [
    "each(['a'], (x) => x)",
    '1:1  each gathers what its function gives back: write const name = each(list, (item) => …), or for (const item of list) { … } when nothing is gathered',
  ],
  [
    "const r = each(...['a'], (x) => x)",
    '1:11  each takes a list and a function: write each(list, (item) => …)',
  ],
  [
    "const r = each(['a'], (x) => { return x; keep(x); return x }); out(await r)",
    '1:32  return goes last in the function given to each: move it to the end',
  ],
  [
    "const r = each(['a'], (x) => { keep(x) }); out(await r)",
    '1:30  The function given to each gives back one value: end it with return name',
  ],
  [
    "const r = each(['a'], (x) => each([x], (y) => y)); out(await r)",
    '1:30  An each inside another is given a name: write const inner = each(…) in the block, then return await inner',
  ],
  [
    ";when({ every: '1h' })",
    '1:2  when goes at the top of the program, before anything else: move it to the first line',
  ],
  [
    "when({ every: '1h' })\nwhen({ source: 'files' })",
    '2:1  when is written once, and this program has one at line 1: put every trigger in that one, as in when({ source: …, every: … })',
  ],
  [
    "when({ event: 'lab.file.ran' })\nwhen({ every: '1h' })",
    "2:1  Each origin's event may have a when of its own, and nothing else stands beside them: write this one as when({ event: '…' }) too, or keep only the one at line 1",
  ],
  [
    "when({ event: 'lab.file.ran' })\nkeep('x')\nwhen({ event: 'lab.file.ran' })",
    '3:1  Each when goes at the top, one after another, before anything else: move this one up under the others',
    '3:1  This when is the one at line 1 again: remove it',
  ],
  [
    "if (input.by) when({ every: '1h' })",
    '1:15  when goes at the top of the program, never inside an if or a for: move it to the first line',
  ],
] as [string, ...string[]][]) {
  test(`refuses ${source}`, () => {
    const result = compile(source, FUNCTIONS, { out: 'optional', events: EVENTS })
    const got = result.ok ? [] : result.error.split('\n')
    // A place alone stands for a problem that another reader words.
    const lines = got.map((line, i) => (told[i]?.includes(' ') ? line : line.split(' ')[0]))
    assert.deepEqual(lines, told)
  })
}
