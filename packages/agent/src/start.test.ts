import assert from 'node:assert/strict'
import { test } from 'node:test'
import { defineAgent } from './define.ts'
import { startOf, toolsAtStart } from './start.ts'
import type { NewAgent } from './types.ts'

const FILES = ['list_files', 'read_file', 'write_file', 'edit_file', 'delete_file']
const COMMANDS = ['run_command', 'run_tests', 'find_in_files', 'look_at', 'undo', 'fetch']

const own = (name: string) => ({ name, says: 'Own', schema: {}, run: async () => '' })
const agent: NewAgent<{ page: string }> = {
  name: 'design',
  owner: 'design',
  role: 'pages',
  runners: ['helper', 'builtin'],
  session: 'design',
  directives: ({ page }) => `Draw ${page}.`,
  empty: { page: 'that' },
  tools: [own('check'), own('search')],
  allow: [],
  writes: ['work/Design/<design>'],
}

for (const [changed, runner, names, budget] of [
  [{}, 'builtin', ['search', 'call', ...FILES, 'check', ...COMMANDS], 2500],
  [{}, 'helper', ['search', 'call', 'check'], 1000],
  [{ hands: 'own' }, 'builtin', ['search', 'call', 'check'], 1000],
  [{ writes: [], runners: ['builtin'] }, 'builtin', ['search', 'call', 'check'], 1000],
  [{ budget: 1034 }, 'builtin', ['search', 'call', ...FILES, 'check', ...COMMANDS], 1034],
] as const) {
  test(`an agent with ${JSON.stringify(changed)} starts on ${runner} with ${names.length} tools`, () => {
    const start = startOf(defineAgent({ ...agent, ...changed }), runner)
    assert.deepEqual({ names: start.names, budget: start.budget }, { names, budget })
    assert.equal(start.directives, 3)
    assert.equal(start.total, start.directives + start.tools)
    assert.equal(start.parity > 0, names.length > 5)
    assert.ok(start.parity < start.tools)
  })
}

test('a turn in one space may look there, and one without functions calls none', () => {
  const tools = toolsAtStart(defineAgent(agent), 'helper', { lines: 0, space: true })
  assert.deepEqual(
    tools.map(({ name }) => name),
    ['search', 'check', 'look'],
  )
})
