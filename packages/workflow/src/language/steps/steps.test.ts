import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GraphNode } from '../../graph.ts'
import { compile } from '../compile.ts'
import type { CompileKnown, CompileOptions } from '../context.ts'
import { EVENTS, FUNCTIONS, problemsOf } from '../test-known.ts'

const RULE: CompileOptions = { owner: 'inbox' }
const AS_RULE = 'when({ inbox: {} }); '

/** The first step of a program, which may leave its result unused. */
function firstStep(step: string, options: CompileOptions = {}): GraphNode | string | undefined {
  const top = options.owner ? AS_RULE : ''
  const source = `${top}if (input.by) ${step}`
  const result = compile(source, FUNCTIONS, { out: 'optional', ...options })
  return result.ok ? result.graph.nodes[0] : result.error
}

for (const [step, fields, options] of [
  ["noul({ state: 'x', instructions: 'Is it urgent?' })", { criteria: null }],
  [
    "extract({ state: 'x', fields: { n: 'how many times: number', at: 'when: Time' } })",
    {
      fields: {
        n: { says: 'how many times', kind: 'number' },
        at: { says: 'when: Time', kind: 'text' },
      },
    },
  ],
  ["match({ state: 'x', pattern: /(\\d+)-(?<page>\\w+)/ })", { fields: { page: 'page' } }],
  [
    "match({ state: 'x', pattern: /(\\d+)-(?<page>\\w+)/i, fields: { id: 1, page: 'page' } })",
    { pattern: '(\\d+)-(?<page>\\w+)', flags: 'i', fields: { id: 1, page: 'page' } },
  ],
  ["summarize({ state: 'x' })", { as: 'a line' }],
  ["remember(' seen ', 1)", { key: 'seen' }],
  ["run({ node: true, code: ' a ', packages: [] })", { file: null, code: ' a ', network: false }],
  [
    'compute(({ a, b = 2 }, c) => { /* a */ return a + b }, input, 1)',
    { source: '({ a, b = 2 }, c) => { /* a */ return a + b }' },
  ],
  ['needsYou()', { value: { kind: 'literal', value: true } }, RULE],
  ["reply('x')", { thread: null }, RULE],
] as [string, object, CompileOptions?][]) {
  test(`reads ${step}`, () => {
    const node = firstStep(step, options)
    if (typeof node !== 'object') assert.fail(node)
    assert.deepEqual({ ...node, ...fields }, node)
  })
}

test('an argument called __proto__ is an argument like any other', () => {
  const any = { 'a.b': { params: JSON.parse('{"__proto__":{"type":"any"}}'), changes: true } }
  const result = compile("call('a.b', { ['__proto__']: 1 })", any, { out: 'optional' })
  assert.match(result.ok ? '' : result.error, /A key is written as a plain name/)
  const plain = compile("call('a.b', { '__proto__': 1 })", any, { out: 'optional' })
  const [node] = plain.ok ? plain.graph.nodes : []
  assert.deepEqual(node?.kind === 'call' && Object.keys(node.args), ['__proto__'])
})

for (const [step, ...told] of [
  [
    "call('gihub.get_issue', {})",
    'There is no function gihub.get_issue: write one of the nearest, github.get_issue, ',
  ],
  ["call('constructor')", 'There is no function constructor: write one of the nearest, '],
  [
    "call('github.get_issue', { number: '12', nmber: 1, account: 'a' })",
    'github.get_issue takes number as a number, and "12" is a string: write a number',
    'github.get_issue has no param nmber: write one of its params, number, owner or repo',
    'github.get_issue takes no account: the run calls it through the account its sources are in, so take account out',
  ],
  ["call('web.read')", 'web.read needs the param url: add url: … to its args'],
  [
    "call('web.read', { url: ['a'] })",
    'web.read takes url as a string, and a list does not fit: pass one string',
  ],
  [
    "llm({ prompt: 'x', temperature: 1, model: 'gpt-5' })",
    'llm has no option temperature: its options are prompt, returns, model and files',
    "A model is picked on its provider, as @provider/model: write model: '@openrouter/gpt-5', or leave model out to use the default",
  ],
  [
    "llm({ prompt: 'x', returns: { a: 'text' }, files: 'a' })",
    "The type of a is one of 'string', 'number', 'boolean', 'string[]' or 'number[]': write a: 'string'",
    "llm's files are a list of paths: write files: [path]",
  ],
  ["llm('x')", 'llm takes one object of options: write llm({ prompt: … })'],
  [
    "choice({ state: 'x', instructions: input.by, criteria: { bug: '' } })",
    'The words of a judgement are fixed: write instructions as a plain string, and put the value from the run in state',
    'choice needs at least two options in criteria: add another',
    'each criterion is empty: write it in plain words',
  ],
  [
    "noul({ state: 'x', criteria: { true: 'a' }, items: [] })",
    'noul needs instructions: add instructions: …',
    "noul's criteria are { true: '…', false: '…' }: write what yes means and what no means, and nothing else",
    'items is allowed on score only: remove it, or ask with score',
  ],
  [
    "score({ state: 'x', instructions: 'x', criteria: ['a'], items: 'b' })",
    'score needs at least two levels in criteria: add another',
    "score's items goes over a list: ",
  ],
  [
    "extract({ state: 'x', fields: { 'error type': 'x', '1st': ': number' } })",
    'A field\'s name is a plain name, read as (await name).error_type: write error_type instead of "error type"',
    'A field\'s name is a plain name, read as (await name)._1st: write _1st instead of "1st"',
    'The words of 1st are empty: write what 1st is in plain words',
  ],
  [
    "summarize({ state: 'x', as: 'A line' })",
    "summarize's as is 'a line', 'a paragraph' or 'bullets', as a plain string; leave it out for a line",
  ],
  [
    "match({ state: 'x', pattern: /a/gi })",
    'match reads the first match only, so its pattern takes no g or y flag: write /a/i',
  ],
  [
    "match({ state: 'x', pattern: /(a)(b)/, fields: { id: 3 } })",
    "id is the number of one of the pattern's groups, 1 to 2, written as it is: write id: 1",
  ],
  [
    "match({ state: 'x', pattern: /(a)/ })",
    "match's pattern names no group: name each, as in (?<kind>…), or give fields: { kind: 1 } with each group's number",
  ],
  ["keep('')", 'keep needs its value: give it a value from the run, not nothing'],
  ["notify('x', { when: 'now' })", 'notify has no option when: its options are do, link and why'],
  [
    'foryou(input.item)',
    "foryou puts an Inbox message in the person's For You, and only an automation of Inbox",
  ],
  [
    "run({ python: 'scripts/a.py', file: 'scripts/b.py' })",
    "The script's file is given twice: keep python: '…' or file: '…'",
  ],
  [
    "run({ python: true, file: 'scripts/a.py', code: 'print(1)' })",
    'A script is a file or its code, not both: keep file or code',
  ],
  [
    "run({ node: true, code: 'a', packages: ['left-pad'] })",
    'packages are for a Python script: a Node script uses what Node has, so remove packages',
  ],
  [
    "run({ python: '/a/x/fetch.py' })",
    "A script is a file of this automation: write its path inside the automation's folder, as in 'scripts/fetch.py'",
  ],
  [
    "run({ python: 'scripts/../x.py', network: 'yes' })",
    "scripts/../x.py climbs out of the automation's folder with ..: write a path inside it, as in 'scripts/fetch.py'",
    'network is true or false, written as it is: write network: true for a script that reaches the web',
  ],
  [
    "recall('seen', { default: [], other: 1, more: 2 })",
    'recall has no option other: its one option is default',
  ],
  [
    "code({ helper: 'claude', project: '~/code/shop', branch: '  ', says: 'x', model: '@codex/gpt-5' })",
    "project names one of Code's projects, never a path: write its name, as in project: 'shop'",
    "a helper that writes needs a branch: say branch as text, as in branch: 'auto/fix'",
    "Claude Code runs its own models, on claude-code: write model: '@claude-code/gpt-5', or pick the helper that runs it",
  ],
  [
    'compute(async (x, ...xs) => await x, 1)',
    "compute's function takes 2 parameters but is given 1 value: give one value for each parameter",
    "compute's function is not async: remove async",
    "compute's parameters take one value each, with no default and no ...: write (a, b) => …",
    "await is not allowed inside compute's function: ",
  ],
] as [string, ...string[]][]) {
  test(`refuses ${step}`, () => matches(problemsOf(`if (input.by) ${step}`), told))
}

for (const [step, ...told] of [
  ['hide(true)', 'hide takes nothing: write hide()'],
  ["label('')", 'label needs a value: give it one from the run, not nothing'],
  [
    "into('Errors', { label: 'Web', colour: 'red' })",
    'into has no option colour: its one option is label',
  ],
  ["field('page')", "field takes a name and a value: write field('page', (await e).page)"],
  [
    "suggest(hide(), { line: 'Hide?' })",
    'What a suggestion would do is a call(…), a reply(…) or a react(…), written in place',
  ],
  [
    "suggest(call('github.make_issue', { title: 1 }))",
    'github.make_issue takes title as a string, and 1 is a number: write a string',
  ],
  [
    "code({ helper: 'claude' })",
    "A rule shapes, suggests or acts, and writes nothing: a coding helper's work is an automation's",
  ],
] as [string, ...string[]][]) {
  test(`a rule refuses ${step}`, () => matches(problemsOf(AS_RULE + step, RULE), told))
}

for (const [options, ...told] of [
  ["{ description: 'P', default: -5 }"],
  ["{ description: 'P', list: true, default: [] }"],
  [
    "{ description: 'P', default: +5 }",
    'The default of param p is a plain value: write a string, a number, a boolean, or a list of them',
  ],
  [
    "{ description: 'P', default: null }",
    'A default of null is no default: leave default out to make p required',
  ],
  [
    "{ description: 'P', list: true, default: 'a' }",
    'The param p is a list, so its default is a list: write default: ["a"]',
  ],
  [
    "{ list: 'yes' }",
    "The param p needs a description: add description: 'what the person gives'",
    'list is true or false: write list: true',
  ],
  [
    "{ description: 'P' }); const q = param('p', { description: 'P' }",
    'Two params are named p, at lines 1 and 1: give each its own name',
  ],
] as [string, ...string[]][]) {
  test(`a param with ${options}`, () =>
    matches(problemsOf(`const p = param('p', ${options})`), told))
}

test('what compute’s function may reach', () => {
  const problems = (body: string) =>
    problemsOf(`const limit = 1; const read = keep('x')\nif (input.by) compute((v) => ${body}, 1)`)
  for (const pure of [
    'new Date(Math.max(v, NaN)).toISOString()',
    '{ a: for (const x of [v]) { if (x) break a } try { v() } catch ({ message }) { return message } }',
    '{ switch (v) { case 1: const a = 1; break; case 2: return a } }',
    '((w = v, { length } = w) => length)()',
    '/console/.test(v.fetch)',
  ]) {
    assert.deepEqual(problems(pure), [], pure)
  }
  matches(problems('limit + limit + read + typeof fetch'), [
    "compute's function uses limit, which is not its own: take it as a parameter and pass it in, as in compute((limit) => …, limit)",
    "compute's function uses read, which is not its own: take it as a parameter and pass it in, as in compute((read) => …, await read)",
    "compute's function uses fetch, which it may not: use only its parameters",
  ])
  matches(problems('{ for await (const x of v) x() }'), ['await is not allowed inside'])
  matches(problems("[v < !--v, '<!--', v <!--v + `\n), import('node:net'), (1 //`]"), [
    "<!-- begins a comment inside compute's function: put a blank after the <",
  ])
  matches(problems('{ { var a = 1 } function f() { return this } return [a, f, import("x")] }'), [
    "Write the functions inside compute's function as arrow functions: (value) => …",
    "compute's function uses a, which it may not",
    "import is not allowed inside compute's function: it works only on the values given to it",
  ])
})

test('a helper’s model is checked against those that it lists', () => {
  const code = "code({ helper: 'codex', project: 'p', branch: 'b', says: 's', model: '@codex/x' })"
  const error = (models: string[]) => {
    const claude = { model: null, models: [] }
    const world: CompileKnown = {
      functions: {},
      models: { code: { claude, codex: { model: null, models } } },
    }
    const result = compile(code, world, { out: 'optional', events: EVENTS })
    return result.ok ? '' : result.error
  }
  assert.equal(error([]), '')
  assert.match(
    error(['a', 'b']),
    /Codex has no model x: write one of '@codex\/a' or '@codex\/b', or leave/,
  )
})

/** Each problem’s message begins as told, in the order of their places. */
function matches(problems: string[], told: readonly string[]): void {
  const messages = problems.map((problem) => problem.replace(/^\d+:\d+ {2}/, ''))
  assert.deepEqual(
    messages.map((message, i) => message.slice(0, told[i]?.length)),
    told,
  )
}
