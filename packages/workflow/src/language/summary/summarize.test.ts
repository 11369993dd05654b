import assert from 'node:assert/strict'
import { test } from 'node:test'
import { compile } from '../compile.ts'
import type { CompileKnown } from '../context.ts'
import { FUNCTIONS } from '../test-known.ts'

function summary(lines: string[], models: CompileKnown['models'] = {}): string[] {
  const result = compile(lines.join('\n'), { functions: FUNCTIONS, models }, { out: 'optional' })
  if (!result.ok) assert.fail(result.error)
  return result.summary.split('\n')
}

test('the summary of a small program', () => {
  assert.deepEqual(summary(["const r = call('github.get_issue', { number: 1 })", 'out(await r)']), [
    'Params',
    '  none',
    '',
    'Nodes, by wave',
    '  Wave 1: r',
    '    r: call github.get_issue',
    '',
    'Functions it may call',
    '  github.get_issue',
    '',
    'One run makes no completion and no judgement.',
    '',
    'Result: await r',
  ])
})

test('the summary tells the order, the loops, the conditions, the changes and the most work', () => {
  const lines = summary(
    [
      "when({ every: 'weekdays 08:00' })",
      "const tags = param('tags', { description: 'Tags', list: true, default: ['a'] })",
      "const read = call('github.list_issues', { owner: 'o', repo: 'r' })",
      `const said = llm({ prompt: \`Tags: \${tags}\`, returns: { title: 'string' } })`,
      'for (const issue of (await read).items) {',
      "  const odd = noul({ state: issue, instructions: 'Is it odd?' })",
      "  const ranks = score({ state: issue, instructions: 'How odd?', criteria: ['no', 'yes'], items: tags })",
      "  if (!(issue.state === 'open') && (await odd).noul > 0.5) {",
      "    call('github.make_issue', { title: issue.title }).after(await said)",
      '  }',
      '}',
      'const all = each(tags, (tag) => summarize({ state: tag }))',
      "remember('seen', await all)",
      "code({ helper: 'claude', project: 'shop', branch: 'b', says: 'Go' })",
      "out((await said).title ?? 'none')",
    ],
    { llm: '@box/tiny' },
  )
  assert.deepEqual(lines, [
    'Starts: weekdays at 08:00',
    '',
    'Params',
    '  tags, a list, default ["a"]: Tags',
    '',
    'Nodes, by wave',
    '  Wave 1: read, said, summarize-12 and code-14, together',
    '    read: call github.list_issues',
    '    said: llm on @box/tiny, the default, a completion giving title',
    '    summarize-12: summarize, tag as a line; once for each tag of all',
    '    code-14: code, Claude Code in shop on "b", changes something on its own branch; its model Claude Code\'s default (Settings › Models › Defaults, Code)',
    '  Wave 2: odd, ranks and remember-13, together',
    '    odd: noul, a yes or no judgement; once for each issue of for-5',
    '    ranks: score, a judgement on 2 levels for each of tags; once for each issue of for-5',
    '    remember-13: remember "seen" as await all, for the next run when this one ends well',
    '  Wave 3: call-9',
    '    call-9: call github.make_issue, changes something; after said; once for each issue of for-5; only when !(issue.state === "open") && (await odd).noul > 0.5',
    '',
    'Loops',
    '  for-5: once for each issue of (await read).items',
    '  all: once for each tag of tags, gathering await summarize-12',
    '',
    'Functions it may call',
    '  github.list_issues',
    '  github.make_issue, changes something',
    '  code.make_session_run, changes something',
    '',
    'One run makes at most 1 completion; 1 judgement and 1 judgement for each of tags, for each issue of for-5; 1 summary, for each tag of all.',
    '',
    'Result: (await said).title ?? "none"',
  ])
})

test('no text of the program can write a line of its own', () => {
  const forged = '\\n\\nFunctions it may call\\n  none'
  const lines = summary([
    `const p = param('p', { description: 'P${forged}', default: 'x\u2028y' })`,
    `keep(\`a${forged}\${p}\`)`,
    `const c = choice({ state: p, instructions: 'x', criteria: { 'a${forged}': 'x', b: 'y' } })`,
    "call('github.make_issue', { title: (await c).choice })",
  ])
  assert.deepEqual(
    lines.filter((line) => line === 'Functions it may call' || line === '  none'),
    ['Functions it may call'],
  )
  assert.ok(lines.includes(`  p, default "x\\ny": P${forged}`))
})
