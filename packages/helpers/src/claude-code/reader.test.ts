import assert from 'node:assert/strict'
import { test } from 'node:test'
import { reader } from './reader.ts'

const use = (id: string, name: string, input: object = {}) => ({
  type: 'tool_use',
  id,
  name,
  input,
})
const result = (tool_use_id: string, content: unknown, is_error = false) => ({
  type: 'tool_result',
  tool_use_id,
  content,
  is_error,
})
const assistant = (content: object[], more: object = {}) => ({
  type: 'assistant',
  message: { content, ...more },
})
const user = (content: unknown, more: object = {}) => ({
  type: 'user',
  message: { content },
  ...more,
})

/** The events of some lines, each in short. */
function read(lines: unknown[], folder = '/work') {
  const one = reader(folder)
  const events = lines.flatMap((line) =>
    one.feed(typeof line === 'string' ? line : JSON.stringify(line)),
  )
  return { one, events }
}

test('a tool use is a step from its call to its result', () => {
  const path = '/work/src/cart.ts'
  const { one, events } = read([
    '',
    '[1]',
    { type: 'other', session_id: 'abc' },
    assistant([
      { type: 'text', text: ' ' },
      use('1', 'Edit', { file_path: path }),
      use('2', 'Bash', { command: 'npm  test' }),
      use('3', 'ExitPlanMode'),
      use('4', 'mcp__tessary__find'),
    ]),
    user([result('1', 'Changed')], { tool_use_result: { originalFile: null } }),
    user([result('2', [{ text: 'Exit code 2\nno tests' }], true)]),
    user([result('none', 'lost')]),
  ])
  assert.deepEqual(
    events.map((event) => event.kind === 'step' && [event.id, event.state, event.text]),
    [
      ['1', 'doing', 'Changed cart.ts'],
      ['2', 'doing', 'Ran a command'],
      ['4', 'doing', 'Used tessary find'],
      ['1', 'done', ''],
      ['2', 'failed', ''],
    ],
  )
  const [edit, run] = events
  assert.ok(edit?.kind === 'step' && run?.kind === 'step')
  assert.deepEqual(edit.files, [{ path: 'src/cart.ts', state: 'changed' }])
  assert.equal(run.detail, 'npm test')
  const [, , , edited, failed] = events
  assert.deepEqual(edited, {
    kind: 'step',
    id: '1',
    state: 'done',
    text: '',
    output: 'Changed',
    before: null,
  })
  assert.deepEqual(failed, {
    kind: 'step',
    id: '2',
    state: 'failed',
    text: '',
    output: 'Exit code 2\nno tests',
    detail: 'Exit code 2',
    exit: 2,
  })
  assert.deepEqual([one.running(), one.session], [['3', '4'], 'abc'])
})

test('a sub-agent is followed to its end, also when it works on by itself', () => {
  const prompt = 'Look at every test in this project and tell which of them can’t fail, please'
  const { events } = read([
    assistant([use('1', 'Task', { prompt, subagent_type: 'scout' })]),
    {
      ...assistant([{ type: 'text', text: 'Looking' }, use('2', 'Read', { file_path: 'a' })], {
        usage: { input_tokens: 5, cache_read_input_tokens: 10, output_tokens: 1 },
      }),
      parent_tool_use_id: '1',
    },
    user([result('1', 'It runs')], {
      tool_use_result: { agentId: 'a1', status: 'async_launched' },
    }),
    { type: 'system', subtype: 'task_progress', task_id: 'a1', usage: { total_tokens: 20 } },
    { type: 'system', subtype: 'task_progress', task_id: 'unknown' },
    { type: 'system', subtype: 'task_progress', task_id: { toString: 1 } },
    {
      type: 'system',
      subtype: 'task_notification',
      task_id: 'a1',
      status: 'killed',
      summary: 'agentId: a1\nTwo of them.',
    },
  ])
  assert.deepEqual(
    events.filter(({ kind }) => kind === 'agent').map(({ kind, ...news }) => news),
    [
      {
        id: '1',
        state: 'started',
        role: 'scout',
        asked: prompt,
        name: 'Look at every test in this project and tell which of them c…',
      },
      { id: '1', state: 'working', tokens: 16 },
      { id: '1', state: 'working', said: 'Looking' },
      { id: '1', state: 'working', step: '2' },
      { id: '1', state: 'working', tokens: 20 },
      { id: '1', state: 'stopped', result: 'Two of them.' },
    ],
  )
})

const BIG = { contextWindow: 1_000_000 }

for (const [what, modelUsage, window] of [
  ['the model’s own', { 'claude-x[1m]': BIG, small: { contextWindow: 1 } }, 1_000_000],
  ['the one that it is called by', { x: { ...BIG, canonicalModel: 'claude-x' }, y: {} }, 1_000_000],
  ['the only one', { other: BIG }, 1_000_000],
  ['none of two others', { a: BIG, b: BIG }, undefined],
] as const) {
  test(`the context window is ${what}`, () => {
    const { events } = read([
      { type: 'system', subtype: 'init', model: 'claude-x[1m]' },
      { type: 'result', subtype: 'success', result: ' Done ', modelUsage },
    ])
    assert.deepEqual(events.slice(1), [
      ...(window ? [{ kind: 'context', window }] : []),
      { kind: 'result', ok: true, text: 'Done' },
    ])
  })
}
