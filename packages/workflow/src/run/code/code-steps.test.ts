import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { test } from 'node:test'
import { run } from '../test-run.ts'

if (process.platform === 'linux') {
  // Before any test asks what wall there is, since the answer is kept.
  execFileSync(process.execPath, [
    join(import.meta.dirname, '../../../../../scripts/build-wall.ts'),
  ])
}

const notPlain = 'what it returned is not plain data: it must survive a JSON round trip'
const deep = '{ let deep = []; for (let at = 0; at < 101; at++) deep = [deep]; return deep }'

/** Whether an error comes from outside the context, once there is hardly room to write its stack. */
const outside = `compute(() => {
  const inside = (() => 1).constructor
  const sink = () => {
    try {
      JSON.parse('{')
    } catch (error) {
      String(error.stack)
    }
    return sink()
  }
  const from = (depth) => (depth > 0 ? from(depth - 1) : sink())
  return [0, 1, 2, 3].map((depth) => {
    try {
      return from(depth)
    } catch (error) {
      return error.constructor.constructor !== inside
    }
  })
})`

/** What each step gives, or why it failed. */
const STEPS: Record<string, unknown> = {
  "compute((x, y) => [x.n, y, { [x.n]: null }], { n: 'a' }, 2)": ['a', 2, { a: null }],
  'compute(() => new Date(0))': notPlain,
  'compute(() => ({ a: undefined }))': notPlain,
  'compute(() => [1, , 2])': notPlain,
  [`compute(() => ${deep})`]: notPlain,
  'compute(() => { Object.values = () => []; return { a: () => 1 } })': notPlain,
  "compute(() => { throw { message: 'no' } })": 'it threw: no',
  'compute(() => { throw { toString: () => { for (;;) {} } } })': 'it ran longer than one second',
  "compute(() => (() => 1).constructor('return process')())":
    'it threw: Code generation from strings disallowed for this context',
  [outside]: [false, false, false, false],
  "compute(() => 'x'.repeat(2 ** 27 + 1).split(''))": 'it threw: it ran out of memory',
  'compute(() => Array.from({ length: 300_001 }, () => []))':
    'what it returned holds too many lists and records to read',
  "match({ state: 'p12', pattern: /(\\d)(?<rest>\\d+)(?<no>x)?/, fields: { a: 1, b: 'rest', c: 'no' } })":
    { a: '1', b: '2', c: null },
  "match({ state: 'x', pattern: /(?<page>\\d)/ })": { page: null },
  "match({ state: 'aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa', pattern: /(?<all>(a+)+b)/ })":
    'its pattern ran longer than one second on this text',
}

test('what steps give that hold code, one after the other', async () => {
  const steps = Object.keys(STEPS)
  const ids = steps.map((_, at) => `s${at}`)
  const { nodes } = await run(
    [
      ...steps.map((step, at) => `const ${ids[at]} = ${step}`),
      `out([${ids.map((id) => `await ${id}`)}])`,
    ].join('\n'),
  )
  const became = nodes.map(({ id, data, reason }) => [steps[ids.indexOf(id)], reason ?? data])
  assert.deepEqual(Object.fromEntries(became), STEPS)
})

test('a stop also ends the steps that wait for their turn', async () => {
  const stop = new AbortController()
  const { nodes } = await run(
    `const xs = param('xs', { description: 'Xs', list: true })
const all = each(xs, (x) => compute((x) => { for (;;) {} }, x))
out(await all)`,
    {},
    {
      signal: stop.signal,
      values: { xs: Array.from({ length: 1000 }, (_, index) => index) },
      // While they run, so does everything else in this process.
      traced: ({ event }) => {
        if (event === 'node_started') setTimeout(() => stop.abort(), 100)
      },
    },
  )
  const reasons = nodes.filter(({ kind }) => kind === 'compute').map(({ reason }) => reason)
  assert.deepEqual([reasons.length, [...new Set(reasons)]], [1000, ['the run was stopped']])
})
