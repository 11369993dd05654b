import assert from 'node:assert/strict'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { targetOf, toolOf } from './target.ts'

const patch = '*** Begin Patch\n*** Add File: a.ts\n+x\n*** Delete File: /work/b.ts\n*** End Patch'

for (const [tool, input, target] of [
  ['Bash', { command: 'ls -la\n  touch x', description: 'Look' }, 'ls -la touch x'],
  ['shell', { command: ['bash', '-lc', 'npm test'] }, 'npm test'],
  ['shell', { command: ['git', 'commit', '-c'] }, 'git commit -c'],
  ['shell', { command: ['make', { toString: 1 }] }, 'make {"toString":1}'],
  ['exec_command', { cmd: 'npm test' }, 'npm test'],
  ['Grep', { pattern: 'TODO', path: '/work/src' }, 'TODO in src'],
  ['Glob', { path: '/work' }, 'in .'],
  ['Read', { file_path: '/work/..a/b.ts' }, '..a/b.ts'],
  ['Read', { file_path: '/workshop/b.ts' }, '/workshop/b.ts'],
  ['Read', { file_path: join(homedir(), 'b.ts') }, '~/b.ts'],
  ['Task', { file_path: '', description: 'Look around' }, 'Look around'],
  ['TodoWrite', { todos: [{}, {}, {}] }, '3 to-dos'],
  ['apply_patch', { files: ['a.ts', '/work/b.ts'] }, 'a.ts, b.ts'],
  ['apply_patch', { input: patch }, 'a.ts, b.ts'],
  ['WebSearch', 'no record', ''],
] as const) {
  test(`the target of ${tool} ${JSON.stringify(input).slice(0, 60)}`, () =>
    assert.equal(targetOf(tool, input, '/work'), target))
}

for (const [tool, input, shown] of [
  ['Bash', { command: 'ls' }, 'Bash'],
  ['exec_command', { cmd: 'ls' }, 'Bash'],
  ['apply_patch', { input: patch }, 'Edit'],
  ['AskUserQuestion', {}, 'Question'],
  ['mcp__github__search_issues', { command: 'ls' }, 'github search_issues'],
] as const) {
  test(`${tool} is shown as ${shown}`, () => assert.equal(toolOf(tool, input), shown))
}
