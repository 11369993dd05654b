import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ExecAnswer, RecordedCall } from '../types/index.ts'
import { DEMO_ACCOUNTS } from './accounts.ts'
import { asksGhLogin } from './check-gh.ts'
import { fenceRecording, refuseOutside } from './fence-recording.ts'

const ADDRESS = 'mira.solenbach@example.com'

function callOf(line: string, answer: Partial<ExecAnswer> = {}, n = 0): RecordedCall {
  const [cmd = '', ...args] = line.split(' ')
  return {
    n,
    seam: 'exec',
    who: cmd,
    account: null,
    request: { cmd, args },
    key: '',
    turn: 1,
    at: 0,
    took: 1,
    answer: { code: 0, ...answer },
  }
}

const outsideOf = (...calls: RecordedCall[]) => fenceRecording('no-folder', DEMO_ACCOUNTS, calls)

const ITEMS = '{"items":[{"full_name":"ada/web"},{"full_name":"ada/tea"}]}'
const REFUSED = { code: 126, err: 'Refused by the flow’s fence: gh: so.\n' }

for (const [line, answer, outside] of [
  ['git status', { out: 'eve@example.com' }, []],
  ['gh pr list', REFUSED, []],
  ['gh pr list', { code: 126 }, ['never another command, and the world answered it']],
  ['gog auth list', { out: `${ADDRESS}\tdefault\n` }, []],
  [
    'gog auth list',
    { out: 'eve@example.com\n' },
    [`gog auth list names accounts outside the fence (only ${ADDRESS})`],
  ],
  [
    'gh api search/issues?q=x',
    { out: ITEMS },
    [
      'a gh search that didn’t stay in lumenfold-demo',
      'gh’s answer holds 2 items of another owner’s, outside lumenfold-demo',
    ],
  ],
  [
    'gh api user/repos',
    { out: '{"full_name":"ada/web"}' },
    ['gh’s answer holds 1 item of another owner’s, outside lumenfold-demo'],
  ],
  ['gh api user/repos', { out: 'x' }, ['gh’s answer holds what the fence can’t read']],
  ['gh api user/repos', { out: 'x', code: 1 }, []],
  ['gh api user --jq .login', { out: 'mira-solenbach-demo\n' }, []],
  ['gh api user', { out: '{"login":"mira-solenbach-demo"}' }, []],
  ['gh api /user', { out: '{"login":"ada"}' }, ['gh api user answered another login than mira']],
] as const) {
  test(`recorded: ${line} ${JSON.stringify(answer)}`, () => {
    const lines = outsideOf(callOf(line, answer, 7))
    assert.equal(lines.length, outside.length, lines.join('\n'))
    const [program] = line.split(' ')
    for (const [at, why] of outside.entries()) {
      assert.ok(lines[at]?.startsWith(`calls.jsonl · exchange 7 (${program}): `), lines[at])
      assert.ok(lines[at]?.includes(why), lines[at])
    }
  })
}

test('a recording that reaches outside won’t play', () => {
  refuseOutside([])
  assert.throws(() => refuseOutside(['a', 'b', 'c', 'd', 'e']), {
    name: 'FenceRefused',
    message:
      'This recording reaches outside the flow’s fence, and won’t play: a; b; c (and 2 more)',
  })
  assert.throws(() => refuseOutside(['a', 'b', 'c']), { message: /: a; b; c$/ })
})

test('the recorded question of who gh is signed in as', () => {
  assert.equal(asksGhLogin(callOf('gh api user --jq .login')), true)
  assert.equal(asksGhLogin(callOf('gh api user')), false)
})
