import assert from 'node:assert/strict'
import { test } from 'node:test'
import { compile } from '../language/compile.ts'
import { ends, run } from './test-run.ts'
import type { Outlets, ProgramMemory, TraceLine } from './types.ts'

const three = { ok: false, refused: false, error: 'it is three' }

test('an each gathers its items in order, and reads what is around it', async () => {
  const report = await run(
    `
const rows = param('rows', { description: 'Rows', list: true })
const base = call('get.same', { n: 'base' })
const all = each(rows, (row) => {
  const inner = each(row.cells, (cell) => {
    const read = call('get.same', { a: cell, b: (await base).n })
    return \`\${(await read).b} \${(await read).a} of \${row.name}\`
  })
  return await inner
})
out(await all)`,
    {},
    {
      values: {
        rows: [
          { name: 'x', cells: [1, 2] },
          { name: 'y', cells: [] },
          { name: 'z', cells: [3] },
        ],
      },
    },
  )
  const { ended, data, result } = report
  assert.deepEqual(
    { ended, data },
    { ended: 'done', data: [['base 1 of x', 'base 2 of x'], [], ['base 3 of z']] },
  )
  assert.equal(result, 'items: [["base 1 of x","base 2 of x"],[],["base 3 of z"]]')
  const inner = report.nodes
    .filter(({ id }) => id === 'inner')
    .map(({ item, output }) => [item, output])
  assert.deepEqual(inner.sort(), [
    [[0], 'items: ["base 1 of x","base 2 of x"]'],
    [[1], 'items: none'],
    [[2], 'items: ["base 3 of z"]'],
  ])
})

for (const [why, program, expected] of [
  [
    'the failed item names the run’s failure, and the each tells which gave nothing',
    `const d = each([1, 2, 3], (n) => call('get.odd', { n }))
call('send.same', { n: 1 })
out(await d)`,
    {
      reason: 'call-1 (item 2) failed: it is three',
      result: null,
      ends: [
        'call-1#0 done',
        'call-1#1 done',
        'call-1#2 failed: it is three',
        'd failed: item 2 gave nothing: it waited for call-1, which failed',
        'call-2 done',
      ],
    },
  ],
  [
    'what reads a step that an if skipped is skipped too, and nothing failed',
    `const a = call('get.same', { n: 1 })
if ((await a).n > 1) {
  const b = call('get.same', { n: 2 })
  const c = call('get.same', { n: await b })
} else {
  const d = call('get.same', { n: 3 })
}
out(await a)`,
    {
      result: 'n: 1',
      ends: [
        'a done',
        'b skipped: its condition does not hold',
        'c skipped: it waited for b, which was skipped',
        'd done',
      ],
    },
  ],
  [
    'a refusal fails the run, and what needs the refused step alone is skipped',
    `const a = call('send.refused', {})
call('send.same', { n: 1 }).after(await a)
const c = call('get.same', { n: 2 })
out(await c)`,
    {
      reason: 'a was refused: Not run: the person said no.',
      result: 'n: 2',
      ends: [
        'a refused: Not run: the person said no.',
        'call-2 skipped: it waited for a, which was refused',
        'c done',
      ],
    },
  ],
  [
    'a loop over something that is no list fails what stands in it, once',
    `const a = call('get.same', { n: 'text' })
for (const x of (await a).n) {
  const b = call('get.same', { n: x })
}
out('x')`,
    {
      reason: 'b failed: the list of its loop is a string ("text"), not a list',
      result: 'x',
      ends: ['a done', 'b failed: the list of its loop is a string ("text"), not a list'],
    },
  ],
  [
    'so does one that holds another loop alone',
    `const a = call('get.same', { n: 'text' })
for (const x of (await a).n) {
  for (const y of x.rows) {
    call('send.same', { n: y })
  }
}`,
    {
      reason: 'call-4 failed: the list of its loop is a string ("text"), not a list',
      result: 'null',
      ends: ['a done', 'call-4 failed: the list of its loop is a string ("text"), not a list'],
    },
  ],
  [
    'a loop over more than a run can keep begins nothing',
    `const a = call('get.many', {})
for (const x of (await a).n) {
  const b = call('get.same', { n: x })
}`,
    {
      reason:
        'b failed: the list of its loop has 500,001 items, and the loops of a run take 500,000 steps at most',
      result: 'null',
      ends: [
        'a done',
        'b failed: the list of its loop has 500,001 items, and the loops of a run take 500,000 steps at most',
      ],
    },
  ],
  [
    'a field that isn’t there fails the step that reads it',
    `const a = call('get.same', { n: 1 })
call('send.same', { n: (await a).m })
out((await a).m)`,
    {
      reason: 'call-2 failed: a.m is not there: a has the fields n',
      result: null,
      ends: ['a done', 'call-2 failed: a.m is not there: a has the fields n'],
    },
  ],
] as const) {
  test(why, async () => {
    const report = await run(program, {
      'get.many': () => ({ n: Array(500_001).fill(0) }),
      'get.odd': (args) => (args.n === 3 ? three : args),
      'send.refused': () => ({ ok: false, refused: true, error: 'Not run: the person said no.' }),
    })
    const { reason, result } = report
    assert.deepEqual(
      { reason, result, ends: ends(report).sort() },
      { reason: undefined, ...expected, ends: [...expected.ends].sort() },
    )
    assert.equal(report.ended, reason ? 'failed' : 'done')
  })
}

test('values that don’t fit the params start nothing', async () => {
  const lines: TraceLine[] = []
  const report = await run(
    `const a = param('a', { description: 'A' })
const b = param('b', { description: 'B', default: 'x' })
out(\`\${a}\${b}\`)`,
    {},
    { values: { constructor: 1 }, traced: (line) => lines.push(line), now: () => 5 },
  )
  const reason =
    'no value was given for the param a, which has no default; ' +
    'a value was given for constructor, and the program has no param constructor'
  assert.deepEqual(lines, [{ at: 5, event: 'run_ended', ended: 'failed', reason }])
  assert.deepEqual(report.nodes, [])
})

test('nothing that costs starts once the limit is spent, and all else does', async () => {
  const program = `
const dear = call('get.dear', {})
call('send.same', { n: 1 }).after(await dear)
const free = recall('x', { default: 'none' }).after(await dear)
out(await free)`
  const dear = { ok: true, data: {}, cost: 0.5 }
  const memory: ProgramMemory = { read: () => ({}), save() {} }
  const report = await run(program, { 'get.dear': () => dear }, { limit: 0.5, memory })
  const { reason, result, cost } = report
  assert.deepEqual(
    { reason, result, cost },
    {
      reason: 'call-3 failed: it did not start: the run spent its limit of $0.50',
      result: 'none',
      cost: 0.5,
    },
  )
})

test('items that cost begin two at a time, so that a limit holds', async () => {
  const program = `const xs = param('xs', { description: 'Xs', list: true })
const all = each(xs, (x) => {
  const a = noul({ state: x, instructions: 'Is it?' })
  return (await a).noul
})
out(await all)`
  const { cost } = await run(
    program,
    {},
    {
      values: { xs: Array.from({ length: 50 }, (_, index) => index) },
      limit: 0.25,
      models: { judge: 'judge' },
      async ask() {
        await new Promise(setImmediate)
        return { answers: {}, cost: 0.05 }
      },
    },
  )
  assert.ok(cost >= 0.25 && cost < 0.36, `it cost ${cost}`)
})

test('after a stop what runs ends, and nothing else starts', async () => {
  const stop = new AbortController()
  const report = await run(
    `const a = call('get.slow', {})
call('send.same', { n: await a })
out(await a)`,
    {
      'get.slow': async () => {
        stop.abort()
        return { n: 1 }
      },
    },
    { signal: stop.signal },
  )
  const { reason, result } = report
  assert.deepEqual(
    { reason, result, ends: ends(report) },
    {
      reason: 'the run was stopped',
      result: null,
      ends: ['a done', 'call-2 skipped: the run was stopped'],
    },
  )
})

test('a stopped run ends though its steps wait for each other', async () => {
  const compiled = compile("const a = keep('a')\nconst b = keep('b')", {}, { out: 'optional' })
  assert.ok(compiled.ok)
  const [a, b] = compiled.graph.nodes
  assert.ok(a && b)
  const nodes = [
    { ...a, after: ['b'] },
    { ...b, after: ['a'] },
  ]
  const { reason } = await run(
    'out(1)',
    {},
    { graph: { ...compiled.graph, nodes }, signal: AbortSignal.timeout(20) },
  )
  assert.equal(reason, 'the run was stopped')
})

test('a caller that can’t keep the trace hears so once no step runs any more', async () => {
  const full = new Error('the disk is full')
  let calls = 0
  const running = run(
    `const a = call('get.counted', {})
const b = call('get.counted', { n: await a })
out(await b)`,
    { 'get.counted': () => ({ n: ++calls }) },
    {
      traced: ({ event }) => {
        if (event === 'node_ended') throw full
      },
    },
  )
  await assert.rejects(running, full)
  assert.equal(calls, 1)
})

test('a loop starts no process for each of its items at once, and a stop ends the wait', async () => {
  let [began, going, most] = [0, 0, 0]
  const report = await run(
    `const xs = param('xs', { description: 'Xs', list: true })
for (const x of xs) {
  run({ node: true, code: '1', input: x })
}`,
    {},
    {
      folder: '/gone',
      files: {},
      values: { xs: Array.from({ length: 100 }, (_, at) => at) },
      stopped: () => began === 50,
      async scripts() {
        began += 1
        going += 1
        most = Math.max(most, going)
        await new Promise(setImmediate)
        going -= 1
        return { data: null, files: [], printed: '' }
      },
    },
  )
  const reasons = new Set(report.nodes.map(({ reason }) => reason))
  assert.deepEqual(
    { began, most, reasons: [...reasons] },
    { began: 50, most: 16, reasons: [undefined, 'the run was stopped'] },
  )
})

test('thousands of items leave the engine’s loop its turns', async () => {
  let ended = 0
  const running = run(
    `const xs = param('xs', { description: 'Xs', list: true })
for (const x of xs) {
  const a = call('get.same', { n: x })
}
out('x')`,
    {},
    {
      values: { xs: Array.from({ length: 20_000 }, (_, index) => index) },
      traced: () => {
        ended++
      },
    },
  )
  await new Promise(setImmediate)
  await new Promise(setImmediate)
  assert.ok(ended < 20_000, `${ended} lines before anybody else had a turn`)
  assert.equal((await running).nodes.length, 20_000)
})

const EACH_X = `const xs = param('xs', { description: 'Xs', list: true })
const long = call('get.long', {})
for (const x of xs) {
  const a = call('get.text', { n: \`\${x} \${await long}\` })
}
out('x')`

test('items that take long leave the engine’s loop its turns', async () => {
  let atATurn = 0
  let most = 0
  const watch = setInterval(() => {
    atATurn = 0
  })
  const report = await run(
    EACH_X,
    {
      'get.long': () => ({ text: 'x' }),
      'get.text'() {
        const from = performance.now()
        while (performance.now() - from < 3);
        most = Math.max(most, ++atATurn)
        return {}
      },
    },
    { values: { xs: Array.from({ length: 200 }, (_, index) => index) } },
  )
  clearInterval(watch)
  assert.equal(report.ended, 'done')
  assert.ok(most < 20, `${most} calls before anybody else had a turn`)
})

test('a loop whose calls each hold a long text makes a few of them at once', async () => {
  let letters = 0
  let most = 0
  const { nodes } = await run(
    EACH_X,
    {
      'get.long': () => ({ text: 'x'.repeat(10_000_000) }),
      async 'get.text'({ n }) {
        const { length } = `${n}`
        letters += length
        most = Math.max(most, letters)
        await new Promise(setImmediate)
        letters -= length
        return {}
      },
    },
    { values: { xs: Array.from({ length: 30 }, (_, index) => index) } },
  )
  assert.equal(nodes.filter(({ ended }) => ended === 'done').length, 31)
  assert.ok(most < 65_000_000, `${most} letters at once`)
})

for (const [why, program, save, expected] of [
  [
    'what a run remembers is kept when it ends well, and a recall reads what was there before',
    `remember('seen', 2)
const s = recall('seen', { default: 0 })
const none = recall('constructor', { default: 'none' })
out(\`\${await s} \${await none}\`)`,
    () => {},
    { ended: 'done', result: '1 none', remembered: ['seen'], saved: [{ seen: 2 }] },
  ],
  [
    'a run that failed keeps nothing',
    `remember('seen', 2)
call('send.gone', {})
out('x')`,
    () => {},
    { ended: 'failed', result: 'x', remembered: undefined, saved: [] },
  ],
  [
    'a run that can’t keep it failed',
    `remember('seen', 2)
out('x')`,
    () => {
      throw new Error('no room')
    },
    { ended: 'failed', result: 'x', remembered: undefined, saved: [{ seen: 2 }] },
  ],
] as const) {
  test(why, async () => {
    const saved: unknown[] = []
    const memory: ProgramMemory = {
      read: () => ({ seen: 1 }),
      save(remembered) {
        saved.push(remembered)
        save()
      },
    }
    const { ended, result, remembered } = await run(
      program,
      { 'send.gone': () => three },
      { memory },
    )
    assert.deepEqual({ ended, result, remembered, saved }, expected)
  })
}

type Outlet = NonNullable<Outlets['call']>
type TestOutlet = (go: Parameters<Outlet>[1], stop: AbortController) => ReturnType<Outlet>

const sent = { ok: true, data: { id: 7 }, said: 'Sent', cost: 0.1 }

for (const [why, outlet, expected] of [
  [
    'a call that its outlet lets go ends as the call does, whatever comes after, and is made once',
    async (go) => {
      await Promise.all([go(), go()])
      throw new Error('the outlet broke')
    },
    { ends: ['a done'], result: 'Sent\nid: 7', cost: 0.1, calls: 1 },
  ],
  [
    'an outlet may do it in its own way',
    async () => ({ done: true }),
    { ends: ['a done'], result: 'called send.it', cost: 0, calls: 0 },
  ],
  [
    'an outlet may not do it',
    async () => ({ done: false, reason: 'not today' }),
    { ends: ['a skipped: not today'], result: null, cost: 0, calls: 0 },
  ],
  [
    'nothing is sent when the run was stopped while the outlet waited',
    async (go, stop) => {
      stop.abort()
      await go()
      return { done: true }
    },
    { ends: ['a skipped: the run was stopped'], result: null, cost: 0, calls: 0 },
  ],
] as const satisfies [string, TestOutlet, unknown][]) {
  test(why, async () => {
    const stop = new AbortController()
    let calls = 0
    const report = await run(
      `const a = call('send.it', { n: 1 })\nout(await a)`,
      {
        'send.it': () => {
          calls++
          return sent
        },
      },
      { outlets: { call: (_, go) => outlet(go, stop) }, signal: stop.signal },
    )
    const { result, cost } = report
    assert.deepEqual({ ends: ends(report), result, cost, calls }, expected)
  })
}
