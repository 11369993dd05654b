import assert from 'node:assert/strict'
import { test } from 'node:test'
import { compile } from './compile.ts'
import type { Compiled, CompileOptions } from './context.ts'
import { EVENTS, FUNCTIONS, problemsOf } from './test-known.ts'

const ANY_END: CompileOptions = { out: 'optional' }
const MUST_END: CompileOptions = { out: 'required' }
const LISTENS: CompileOptions = { events: EVENTS, out: 'optional' }
const RULE: CompileOptions = { owner: 'inbox' }
const RULE_TOP = "when({ inbox: { since: 'now' } })"

const program = (...lines: string[]) => lines.join('\n')

function compiled(source: string, options: CompileOptions = ANY_END): Compiled {
  const result = compile(source, FUNCTIONS, options)
  if (!result.ok) assert.fail(result.error)
  return result
}

for (const [why, source, options, told] of [
  ['an empty program', '', MUST_END, ['1:1  The program gives one result: end it with out(value)']],
  [
    'a program that ends with a line break has its end on the next line',
    "notify('x')\n",
    MUST_END,
    ['2:1  The program gives one result: end it with out(value)'],
  ],
  [
    'bad syntax is told alone',
    program("ask('x')", 'const a = ('),
    MUST_END,
    ['2:12  This is not valid JavaScript (Unexpected token): fix the syntax here'],
  ],
  [
    'one problem for each word that is gone, by place',
    program("group('x')", "agent('x'); group('y')"),
    {},
    [
      "1:1  group is gone: a rule never makes a group. Put the item into one the person made: into('Errors', { label: 'Web' })",
      '2:1  The agent node is gone: run a script of the automation with run({ python: … }), or a function with call(…)',
    ],
  ],
  [
    'a rule that keeps',
    program("ask('x')", "keep('x')"),
    RULE,
    ["2:1  keep, notify and foryou are an automation's outs; a rule shapes, suggests or acts"],
  ],
  [
    'a rule without a when',
    "label('Bugs')",
    RULE,
    [
      "1:1  A rule starts on each new item Inbox reads: put when({ inbox: { since: 'now' } }) at its top",
    ],
  ],
  [
    'a second out',
    program("out('a')", "out('b')"),
    {},
    ['2:1  The program has exactly one out, and it is already given at line 1: remove this one'],
  ],
  [
    'a label and a group that the person doesn’t have',
    program(RULE_TOP, "label(' bugs ')", "label('Urgent')", "into('errors', { label: 'App' })"),
    { ...RULE, containers: { labels: ['Bugs', 'Ideas'], groups: [{ name: 'Errors', inner: [] }] } },
    [
      '3:1  There is no label called “Urgent”. You have: Bugs, Ideas.',
      '4:1  “Errors” has no inner label called “App”. It has none: the person adds them to the group.',
    ],
  ],
  [
    'a field that only one of the events has',
    program(
      "when({ event: 'lab.file.ran' })",
      "when({ event: 'lab.file.failed' })",
      'notify(input.item.error)',
    ),
    LISTENS,
    [
      "3:8  input.item.error is only on lab.file.failed; lab.file.ran has no error: read it under if (trigger.event === 'lab.file.failed') { … }",
    ],
  ],
  [
    'the same read where only one event gets',
    program(
      "when({ event: 'lab.file.ran' })",
      "when({ event: 'lab.file.failed' })",
      "if (trigger.event === 'lab.file.ran') notify(input.item.error)",
      'else notify(input.item.error)',
    ),
    LISTENS,
    ["3:46  input.item has no field 'error' for lab.file.ran; it has name, link"],
  ],
  [
    'a field that a result doesn’t have',
    program(
      "const s = summarize({ state: 'x' })",
      "const i = call('github.get_issue', { number: 1 })",
      'notify([(await s).title, (await s).text, (await i).body])',
    ),
    ANY_END,
    [
      "3:9  summarize gives no field 'title'; it gives text",
      "3:42  github.get_issue gives no field 'body'; it gives number, title, state and created",
    ],
  ],
  [
    'results that nobody uses',
    program(
      "const issue = call('github.get_issue', { number: 1 })",
      "llm({ prompt: 'x' })",
      "const r = each(['a'], (x) => ({ x }))",
      "call('github.make_issue', { title: 'x' })",
      "if (input.by === 'hand') { const b = llm({ prompt: 'x' }) }",
    ),
    ANY_END,
    [
      '1:7  The node issue is never used: use it with await issue, order a node after it with .after(await issue), or remove it',
      '2:1  This llm is never used: give it a name with const and use it with await name, or remove it',
      '3:7  The each r is never used: use what it gathers with await r, or write for (const x of …) { … } when nothing is gathered',
    ],
  ],
  [
    'steps that need each other',
    program(
      "const a = keep('x').after(await b)",
      'const b = keep(await c)',
      'const c = keep(await a)',
      'const r = each(await d, (x) => keep(x))',
      'const d = keep(await r)',
      "const e = keep('x').after(await e)",
    ),
    ANY_END,
    [
      '1:7  The nodes a, b and c need each other in a circle, so none can start: remove the .after or the await that closes it',
      '4:32  The nodes d and r need each other in a circle, so none can start: remove the .after or the await that closes it',
      "6:7  e uses its own result: a node cannot need itself, so use another node's result",
    ],
  ],
] as [string, string, CompileOptions, string[]][]) {
  test(`compile refuses ${why}`, () => assert.deepEqual(problemsOf(source, options), told))
}

test('what nests too deeply is one problem, and what nests deeply is read', () => {
  const shapes = (times: number) => [
    `out(input${'.a'.repeat(times)})`,
    `const c = compute(() => [].a${'.a()'.repeat(times / 2)}); out(await c)`,
    `if (${'!'.repeat(times)}input.by) notify('x')`,
    `if (input.by) notify('x')${' else if (input.by) notify(1)'.repeat(times / 3)}`,
  ]
  for (const deep of shapes(6000)) assert.equal(problemsOf(deep).length, 1)
  for (const less of shapes(900)) {
    assert.ok(!problemsOf(less).some((problem) => problem.includes('deeply')))
  }
})

test('a list may be longer than a call takes arguments', () => {
  assert.deepEqual(problemsOf(`keep([${'1,'.repeat(130_000)}])`), [])
})

const doubling = (value: (last: string) => string, first: string) =>
  [
    `const a0 = ${first}`,
    ...Array.from({ length: 40 }, (_, n) => `const a${n + 1} = ${value(`a${n}`)}`),
    'out(a40)',
  ].join('\n')

for (const [why, source] of [
  ['lists of lists', doubling((last) => `[${last}, ${last}]`, '[]')],
  ['texts of texts', doubling((last) => `\`\${${last}}\${${last}}\``, "'a'")],
  [
    'a condition around many steps',
    `if (${'input.by && '.repeat(900)}input.by) {${"\nnotify('x')".repeat(2_000)}\n}`,
  ],
] as const) {
  test(`a short program that grows without end is one problem: ${why}`, () => {
    assert.match(problemsOf(source).join('\n'), /^\d+:\d+ {2}The program grows too large here: .*$/)
  })
}

test('a compiled program says what it is, calls and uses', () => {
  const { graph, calls, uses, trigger } = compiled(
    program(
      "when({ event: 'lab.file.ran' })",
      "when({ event: 'lab.file.failed', tool: 'python' })",
      "const a = run({ python: './scripts/b.py' })",
      "run({ python: 'scripts/a.py' }).after(await a)",
      "run({ python: 'scripts/b.py', network: true })",
      "for (const x of ['a']) {",
      "  if (trigger.event === 'lab.file.ran') call('github.make_issue', { title: x })",
      '}',
      "code({ helper: 'codex', project: 'shop', branch: 'b', says: 'Fix it' })",
    ),
    LISTENS,
  )
  assert.deepEqual(uses.scripts, ['scripts/a.py', 'scripts/b.py'])
  assert.deepEqual(
    uses.runs.map(({ node, network }) => ({ node, network })),
    [
      { node: 'a', network: false },
      { node: 'run-4', network: false },
      { node: 'run-5', network: true },
    ],
  )
  assert.deepEqual(calls, [
    { function: 'github.make_issue', changes: true },
    { function: 'code.make_session_run', changes: true },
  ])
  assert.deepEqual(
    graph.nodes.map(({ id, loop, after, on }) => ({ id, loop, after, on })),
    [
      { id: 'a', loop: null, after: [], on: undefined },
      { id: 'run-4', loop: null, after: ['a'], on: undefined },
      { id: 'run-5', loop: null, after: [], on: undefined },
      { id: 'call-7', loop: 'for-6', after: [], on: ['lab.file.ran'] },
      { id: 'code-9', loop: null, after: [], on: undefined },
    ],
  )
  assert.deepEqual(
    trigger?.events?.map(({ kind, filters }) => ({ kind, filters })),
    [
      { kind: 'file.ran', filters: {} },
      { kind: 'file.failed', filters: { tool: 'python' } },
    ],
  )
  assert.deepEqual(Object.keys(graph), ['params', 'nodes', 'loops', 'out', 'trigger'])
})

test('an Inbox rule tells what it shapes, suggests and sends', () => {
  const { outs, graph } = compiled(
    program(
      RULE_TOP,
      "label('Bugs')",
      "label('Web')",
      "suggest(call('github.make_issue', { title: 'A bug', body: input.item.text }))",
      "react('👀')",
      'reply(input.item.text)',
    ),
    RULE,
  )
  assert.deepEqual(outs, {
    shapes: ['label'],
    suggests: [{ kind: 'call', function: 'github.make_issue', args: { title: 'A bug' } }],
    sends: [{ kind: 'react', emoji: '👀' }, { kind: 'reply' }],
  })
  assert.equal(graph.owner, 'inbox')
})

const lines = (count: number, line: (at: number) => string) =>
  Array.from({ length: count }, (_, at) => line(at)).join('\n')

for (const [why, source] of [
  [
    'wrong names',
    `${lines(3000, (at) => `const name${at}=1`)}\n${lines(4100, (at) => `notify(nmae${at}x)`)}`,
  ],
  [
    'steps in many loops',
    `const xs = param('xs', { description: 'Xs', list: true })\n${lines(300, (at) => `for(const i${at} of xs){`)}\n${lines(13_000, () => 'notify(1)')}\n${'}'.repeat(300)}`,
  ],
  ['whens', lines(6200, (at) => `when({event:'lab.file.ran',tool:'${at}'})`)],
  [
    'reads under the same ifs',
    `when({event:'lab.file.ran'})\nwhen({event:'lab.file.failed'})\nconst i=input.item\n${lines(30, () => `if(${Array(30).fill("trigger.event==='lab.file.ran'").join('||')}){`)}\nnotify([${Array(25_000).fill('i.name').join()}])\n${'}'.repeat(30)}`,
  ],
] as const) {
  test(`a program of thousands of ${why} is read at once`, () => {
    // The processor’s time: others may keep this computer busy.
    const from = process.cpuUsage()
    compile(source, FUNCTIONS, LISTENS)
    // It took 4 to 20 seconds, in which the engine did nothing else.
    const ms = process.cpuUsage(from).user / 1000
    assert.ok(ms < 3000, `it took ${Math.round(ms)} ms`)
  })
}
