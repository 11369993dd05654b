import assert from 'node:assert/strict'
import { test } from 'node:test'
import { commandStep, withoutShell } from './commands.ts'
import { reader } from './reader.ts'

/** The events of some notifications of the thread "main", or of the one that they name. */
function read(...notifications: [method: string, params: object][]) {
  const one = reader('/work')
  one.session = 'main'
  return notifications.flatMap(([method, params]) =>
    one.feed(method, { threadId: 'main', ...params }),
  )
}
const started = (item: object, more?: object): [string, object] => [
  'item/started',
  { item, ...more },
]
const ended = (item: object, more?: object): [string, object] => [
  'item/completed',
  { item, ...more },
]

for (const [command, text, plain = command] of [
  ["/bin/bash -lc 'cat a && npm run test'", 'Ran the tests', 'cat a && npm run test'],
  [`/bin/zsh -lc "echo 'hi' "'$x'`, 'Ran a command', "echo 'hi' $x"],
  [
    "'C:\\Program Files\\PowerShell\\7\\pwsh.exe' -Command git\\ status",
    'Looked at what git has',
    'git status',
  ],
  ["tools/bash -lc 'make'", 'Ran a command'],
  ["fish --init-command=evil -c 'make'", 'Ran a command'],
  ['rg -n cart', 'Read the project'],
  ['catalog', 'Ran a command'],
  ['gitk log', 'Ran a command'],
  ['bash build.sh -c all', 'Ran a command'],
  [`bash -lc "echo ${'a'.repeat(60)}`, 'Ran a command'],
] as const) {
  test(`${command} is “${plain}”: ${text}`, () => {
    assert.equal(withoutShell(command), plain)
    assert.equal(commandStep(plain).text, text)
  })
}

test('a sub-agent that is given more works until it has done that too', () => {
  const one = reader('/work')
  one.session = 'main'
  const activity = (kind: string) => {
    const item = { type: 'subAgentActivity', kind, agentThreadId: 't2', agentPath: '/root/slow' }
    return one.feed('item/completed', { threadId: 'main', item })
  }
  activity('started')
  activity('completed')
  assert.equal(one.agentsWork, false)
  one.feed('turn/started', { threadId: 't2', turn: { id: '2' } })
  assert.equal(one.agentsWork, true)
  assert.deepEqual(activity('completed'), [{ kind: 'agent', id: 't2', state: 'done' }])
  assert.equal(one.agentsWork, false)
})

const command = { type: 'commandExecution', id: '1', command: "bash -lc 'make  all'" }

for (const [what, fields, end] of [
  ['that works', { exitCode: 0, aggregatedOutput: 'ok' }, { state: 'done', output: 'ok', exit: 0 }],
  [
    'that fails',
    { exitCode: 2, aggregatedOutput: 'a\nno  rule\n' },
    { state: 'failed', output: 'a\nno  rule\n', exit: 2, detail: 'no rule' },
  ],
  [
    'that fails silently',
    { exitCode: 2 },
    { state: 'failed', output: '', exit: 2, detail: 'exit 2' },
  ],
  [
    'that was refused',
    { status: 'declined', aggregatedOutput: 'no' },
    { state: 'failed', output: 'no', detail: 'Not run: the answer was no' },
  ],
] as const) {
  test(`a command ${what}`, () => {
    assert.deepEqual(read(started(command), ended({ ...command, ...fields })), [
      {
        kind: 'step',
        id: '1',
        state: 'doing',
        text: 'Ran a command',
        sort: 'run',
        detail: 'make all',
        tool: 'shell',
        input: { command: 'make  all' },
      },
      { kind: 'step', id: '1', text: '', ...end },
    ])
  })
}

for (const [words, changes] of [
  ['Wrote a.ts and b.ts', { 'src/a.ts': { type: 'add' }, '/work/b.ts': 'add' }],
  ['Changed a.ts and b.ts', { 'a.ts': 'add', 'b.ts': 'delete' }],
  ['Deleted 3 files', { a: 'delete', b: 'delete', c: 'delete' }],
  ['Changed files', {}],
] as const) {
  test(`a change of files: ${words}`, () => {
    const list = Object.entries(changes).map(([path, kind]) => ({ path, kind }))
    const [event] = read(started({ type: 'fileChange', id: '1', changes: list }))
    assert.ok(event?.kind === 'step')
    assert.equal(event.text, words)
    assert.ok(event.files?.every(({ path }) => !path.startsWith('/')))
  })
}

test('the plan and the context are told once, until they change', () => {
  const usage = (totalTokens: number, modelContextWindow = 100): [string, object] => [
    'thread/tokenUsage/updated',
    { tokenUsage: { last: { totalTokens }, modelContextWindow } },
  ]
  const plan: [string, object] = ['turn/plan/updated', { turnId: 't' }]
  const events = read(
    usage(5),
    usage(5),
    usage(6, 0),
    usage(6),
    plan,
    plan,
    ['turn/started', { turn: { id: 't' } }],
    plan,
  )
  assert.deepEqual(
    events.map((event) => (event.kind === 'context' ? event.tokens : event.kind)),
    [5, 6, 'step', 'step', 'step', 'step'],
  )
})

test('a sub-agent is told by its words and its end, not by what it does', () => {
  const collab = (agentsStates: object, more: object = {}) =>
    started({
      type: 'collabAgentToolCall',
      tool: 'spawnAgent',
      receiverThreadIds: ['a'],
      senderThreadId: 'main',
      prompt: '\n Look at the tests\nAll of them',
      agentsStates,
      ...more,
    })
  const own = { threadId: 'a' }
  const result = Array.from({ length: 20 }, (_, line) => `line ${line}`).join('\n')
  const events = read(
    collab({ a: { status: 'running' } }),
    collab({ a: { status: 'pendingInit' } }),
    ended({ type: 'agentMessage', text: 'Looking' }, own),
    ended({ type: 'agentMessage', text: 'Who?' }, { threadId: 'unknown' }),
    started(command, own),
    collab({}, { senderThreadId: 'a', receiverThreadIds: ['b'], prompt: '' }),
    collab({ a: { status: 'completed', message: result } }),
    collab({ a: { status: 'running' } }),
    ['turn/completed', { ...own, turn: { status: 'completed' } }],
  )
  const agent = { kind: 'agent', id: 'a' }
  assert.deepEqual(events, [
    {
      ...agent,
      state: 'started',
      name: 'Look at the tests',
      asked: 'Look at the tests\nAll of them',
    },
    { ...agent, state: 'working' },
    { ...agent, state: 'working', said: 'Looking' },
    { kind: 'agent', id: 'b', state: 'started', name: 'A helper of its own', parent: 'a' },
    { ...agent, state: 'done', result: result.slice(0, result.indexOf('\nline 12')) },
  ])
})

const error = (message: string, willRetry: boolean): [string, object] => [
  'error',
  { error: { message }, willRetry },
]

for (const [what, before, detail] of [
  ['the last error', [error('No network', false), error('Again', true)], 'No network'],
  [
    'nothing, after one that was tried again',
    [error('Again', true)],
    'Codex stopped with an error.',
  ],
] as const) {
  test(`a failed turn tells ${what}`, () => {
    const [result] = read(...before, ['turn/completed', { turn: { status: 'failed' } }])
    assert.deepEqual(result, {
      kind: 'result',
      ok: false,
      stopped: false,
      text: 'Codex stopped with an error.',
      detail,
    })
  })
}

test('odd notifications tell nothing', () => {
  const one = reader('/work')
  for (const params of [undefined, 'text', [], { item: 5 }, { item: { type: 'other' } }]) {
    for (const method of ['item/started', 'thread/started', 'turn/started', 'error', 'other']) {
      assert.deepEqual(one.feed(method, params), [])
    }
  }
})
