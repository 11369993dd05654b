import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { codexPatch } from './codex-patch.ts'
import { patchOf } from './patch-of.ts'
import { transcript } from './transcript.ts'

const timestamp = '2026-03-01T10:00:00.000Z'
const at = Date.parse(timestamp)
const FOLDER = '/work/shop'
const PATCH = `*** Begin Patch
*** Update File: src/cart.ts
@@
-old
+new
*** End Patch`
const changed = { path: 'src/cart.ts', kind: 'changed', added: 1, removed: 1 }

function written(t: TestContext, path: string, lines: object[]): NodeJS.ProcessEnv {
  const home = mkdtempSync(join(tmpdir(), 'transcript-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const file = join(home, path)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, lines.map((line) => `${JSON.stringify(line)}\n`).join(''))
  return { HOME: home }
}

test('a past session of Claude Code reads as one of Code’s own', async (t) => {
  const use = (id: string, name: string, input: object) => ({
    type: 'assistant',
    timestamp,
    message: { content: [{ type: 'tool_use', id, name, input }] },
  })
  const result = (id: string, content: unknown, failed: boolean, toolUseResult?: object) => ({
    type: 'user',
    timestamp,
    message: { content: [{ type: 'tool_result', tool_use_id: id, content, is_error: failed }] },
    toolUseResult,
  })
  const path = `${FOLDER}/src/cart.ts`
  const env = written(t, '.claude/projects/-work-shop/a-1.jsonl', [
    { type: 'user', timestamp, message: { content: 'Make a cart' } },
    { type: 'user', timestamp, isSidechain: true, message: { content: 'For a helper' } },
    use('1', 'Edit', { file_path: path, old_string: 'old', new_string: 'new' }),
    result('1', [{ type: 'text', text: 'ok' }], false, { originalFile: 'old\n' }),
    use('2', 'Bash', { command: 'make' }),
    result('2', 'Exit code 2\nno rule', true),
    result('gone', 'nothing', false),
    { type: 'assistant', timestamp, message: { content: [{ type: 'text', text: 'Made it' }] } },
  ])
  const step = { kind: 'step', at, state: 'done' }
  assert.deepEqual(await transcript('claude-code', 'a-1', FOLDER, env), [
    { kind: 'me', at, text: 'Make a cart' },
    {
      ...step,
      id: '1',
      tool: 'Edit',
      target: 'src/cart.ts',
      output: 'ok',
      diff: [{ ...changed, hunks: [{ a: 1, b: 1, lines: ['-old', '+new'] }] }],
    },
    {
      ...step,
      id: '2',
      tool: 'Bash',
      target: 'make',
      output: 'Exit code 2\nno rule',
      state: 'failed',
      exit: 2,
    },
    { kind: 'said', at, text: 'Made it' },
  ])
  assert.deepEqual(await transcript('claude-code', '../-work-shop/a-1', FOLDER, env), [])
})

test('a file whose line doesn’t end is read up to there, and a pipe not at all', async (t) => {
  const env = written(t, '.claude/projects/-work-shop/a-1.jsonl', [
    { type: 'user', timestamp, message: { content: 'Make a cart' } },
  ])
  const folder = join(env.HOME ?? '', '.claude/projects/-work-shop')
  truncateSync(join(folder, 'a-1.jsonl'), 2 ** 30)
  execFileSync('mkfifo', [join(folder, 'b-1.jsonl')])
  const read = await transcript('claude-code', 'a-1', FOLDER, env)
  assert.deepEqual(read, [{ kind: 'me', at, text: 'Make a cart' }])
  await assert.rejects(transcript('claude-code', 'b-1', FOLDER, env), /is no file$/)
})

const item = (payload: object) => ({ type: 'response_item', timestamp, payload })
const patched = (patch: string) =>
  item({ type: 'custom_tool_call', name: 'apply_patch', input: patch, call_id: 'p' })

test('a past session of Codex reads as one of Code’s own', async (t) => {
  const command = JSON.stringify({ command: ['bash', '-lc', 'npm test'] })
  const env = written(t, '.codex/sessions/2026/03/01/rollout-1-b-1.jsonl', [
    item({ type: 'message', role: 'user', content: [{ text: '<environment_context>' }] }),
    item({ type: 'message', role: 'user', content: [{ text: 'Fix it' }] }),
    item({ type: 'function_call', name: 'shell', arguments: command, call_id: 'c' }),
    item({ type: 'function_call_output', call_id: 'c', output: '{"output":"1 passed"}' }),
    patched(PATCH),
    item({ type: 'custom_tool_call_output', call_id: 'p', output: 'Success' }),
    item({ type: 'message', role: 'assistant', content: [{ text: 'Fixed' }] }),
  ])
  const step = { kind: 'step', at, state: 'done' }
  assert.deepEqual(await transcript('codex', 'b-1', FOLDER, env), [
    { kind: 'me', at, text: 'Fix it' },
    { ...step, id: 'c', tool: 'Bash', target: 'npm test', output: '1 passed' },
    {
      ...step,
      id: 'p',
      tool: 'Edit',
      target: 'src/cart.ts',
      output: 'Success',
      diff: [{ ...changed, hunks: [{ a: 0, b: 0, lines: ['-old', '+new'] }] }],
    },
    { kind: 'said', at, text: 'Fixed' },
  ])
  assert.deepEqual(await transcript('codex', 'c-1', FOLDER, env), [])
})

test('what a script of Codex’s did stands in its place', async (t) => {
  const did = (type: string, more: object) => ({
    type: 'event_msg',
    timestamp,
    payload: { type: 'item_completed', item: { type, ...more } },
  })
  const env = written(t, '.codex/sessions/2026/03/01/rollout-1-b-1.jsonl', [
    item({ type: 'custom_tool_call', name: 'exec', input: 'await tools.run()', call_id: 'e' }),
    did('CommandExecution', {
      command: ['/bin/bash', '-lc', 'ls'],
      aggregated_output: 'src',
      exit_code: 0,
    }),
    did('FileChange', {
      changes: {
        [`${FOLDER}/src/cart.ts`]: { type: 'update', unified_diff: '@@ -1 +1 @@\n-old\n+new\n' },
      },
    }),
    did('AgentMessage', {}),
    item({ type: 'custom_tool_call_output', call_id: 'e', output: 'ok' }),
    item({ type: 'custom_tool_call', name: 'exec', input: 'await 1', call_id: 'f' }),
  ])
  const items = await transcript('codex', 'b-1', FOLDER, env)
  assert.deepEqual(
    items.map((one) => one.kind === 'step' && [one.tool, one.target, one.output, one.diff]),
    [
      ['Bash', 'ls', 'src', undefined],
      [
        'Edit',
        'src/cart.ts',
        undefined,
        [{ ...changed, hunks: [{ a: 1, b: 1, lines: ['-old', '+new'] }] }],
      ],
      ['exec', '', undefined, undefined],
    ],
  )
})

test('the latest patch of a file is found behind megabytes', async (t) => {
  const output = { type: 'function_call_output', output: 'ü'.repeat(1_000_000) }
  const latest = PATCH.replace('new', 'newest')
  const env = written(t, '.codex/sessions/2026/03/01/rollout-1-b-1.jsonl', [
    patched(PATCH),
    patched(latest),
    patched(PATCH.replace('cart', 'other')),
    item(output),
  ])
  const patchOf = (path: string, id = 'b-1') => codexPatch(id, [path], FOLDER, env)
  assert.equal(await patchOf('src/cart.ts'), latest)
  assert.equal(await patchOf(`${FOLDER}/src/cart.ts`), latest)
  assert.equal(await patchOf('src/none.ts'), null)
  assert.equal(await patchOf('src/cart.ts', 'c-1'), null)
})

for (const [name, input, patch] of [
  ['apply_patch', { input: PATCH }, PATCH],
  ['shell', { command: ['apply_patch', PATCH] }, PATCH],
  ['shell', { command: ['bash', '-lc', `apply_patch <<'EOF'\n${PATCH}\nEOF\n`] }, PATCH],
  ['shell', { command: ['bash', '-lc', 'cat a.patch'] }, null],
] as const) {
  test(`the patch in ${JSON.stringify(input).slice(0, 50)}`, () =>
    assert.equal(patchOf({ type: 'function_call', name, arguments: JSON.stringify(input) }), patch))
}
