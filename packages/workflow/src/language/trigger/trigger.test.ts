import assert from 'node:assert/strict'
import { test } from 'node:test'
import { firedIf } from '../../firing.ts'
import type { GraphCondition } from '../../graph.ts'
import { compile } from '../compile.ts'
import type { CompileOptions } from '../context.ts'
import { EVENTS, FUNCTIONS } from '../test-known.ts'
import { everyOf } from './every.ts'
import { sourceOf } from './sources.ts'
import { triggerWords } from './trigger-words.ts'

for (const [text, said] of [
  ['15m', 'every 15 minutes'],
  ['  2h ', 'every 2 hours'],
  ['90m', 'every 90 minutes'],
  ['1d', 'every day'],
  ['2d  8:05', 'every 2 days at 08:05'],
  ['weekdays 07:30', 'weekdays at 07:30'],
  ['weekday 7:30', 'weekdays at 07:30'],
  ['90 min', 'every 90 minutes'],
  ['1w', 'every 7 days'],
  ['0m', "A run starts at most once a minute: write '1m' or more"],
  ['0d', "every so many days starts at 1: write '1d 08:00'"],
  ['1d 24:00', "24:00 is not a time of day: write one from 00:00 to 23:59, as in '1d 08:00'"],
  ['weekdays', "weekdays needs a time of day: write 'weekdays 08:00'"],
  [
    '1H',
    "every is written '15m', '1h', '1d 08:00' or 'weekdays 08:00': write one of those in place of '1H'",
  ],
] as const) {
  test(`every ${text}`, () => {
    const every = everyOf(text)
    const at = { line: 1, column: 1 }
    assert.equal(
      typeof every === 'string' ? every : triggerWords({ source: null, every, webhook: null, at }),
      said,
    )
  })
}

for (const [text, said] of [
  ['slack.channel: C1', 'slack.channel:C1'],
  ['files', 'files'],
  ['files:x', "files takes nothing after it: write source: 'files'"],
  [
    'gmail.label:',
    "gmail.label needs what it reads after the colon: write source: 'gmail.label:INBOX'",
  ],
  [
    'github.repo:owner',
    "A repository is written owner/repo: write source: 'github.repo:owner/repo' in place of 'github.repo:owner'",
  ],
  [
    'web.feed:ftp://example.com/a',
    "A feed is read by its link: write source: 'web.feed:https://…' in place of 'web.feed:ftp://example.com/a'",
  ],
] as const) {
  test(`source ${text}`, () => {
    const source = sourceOf(text)
    assert.equal(typeof source === 'string' ? source : source.id, said)
  })
}

const RULE: CompileOptions = { owner: 'inbox' }
const LISTENS: CompileOptions = { events: EVENTS }

for (const [when, said, options = {}] of [
  ["when({ every: '1h', source: 'files' })", "every hour, or a file dropped in the space's files"],
  [
    "when({ source: ['files', 'slack.channel:C1', 'files'], every: '1w' })",
    "every 7 days, or a file dropped in the space's files, or a new message in slack.channel:C1",
  ],
  [
    "when({ source: ['files', 'gmail.label:'] })",
    "1:26  gmail.label needs what it reads after the colon: write source: 'gmail.label:INBOX'",
  ],
  ['when({ source: [] })', "1:16  source is an empty list: write 'files' in it"],
  ['when({ webhook: true })', 'a webhook (not here yet)'],
  [
    'when({})',
    "1:6  when needs what starts a run: write when({ every: '1h' }) or when({ source: 'files' }), or leave when out to run it by hand",
  ],
  [
    'when({ webhook: false })',
    '1:17  webhook is true or left out: write webhook: true (it is not armed yet: it needs a relay we run)',
  ],
  [
    'when({ evry: 1 })',
    "1:8  when has no option evry: its options are source, every and webhook, or event, an origin's event, as in event: 'lab.file.ran'",
    LISTENS,
  ],
  [
    "when({ event: 'lab.file.ran', loud: true, tool: ' a ' })",
    'each lab.file.ran (loud true, tool a)',
    LISTENS,
  ],
  [
    "when({ event: 'lab.file.rain' })",
    "1:15  There is no event lab.file.rain: write one of the nearest, 'lab.file.ran' or 'lab.file.failed'",
    LISTENS,
  ],
  [
    "when({ event: 'lab.file.ran', loud: 'true' })",
    "1:37  when's loud is true or false, written bare: loud: true",
    LISTENS,
  ],
  [
    "when({ event: 'lab.file.ran', constructor: 'x' })",
    "1:31  lab.file.ran has no filter 'constructor'; it has 'tool' and 'loud'",
    LISTENS,
  ],
  [
    "when({ inbox: { from: 'slack:#web' } })",
    'each new item in Inbox from slack:#web, from when it is approved',
    RULE,
  ],
  [
    "when({ inbox: { from: [], since: 'always' } })",
    'each new item in Inbox, from the start',
    RULE,
  ],
  [
    "when({ inbox: { from: ['Slack:#web'], since: '2026-02-30' } })",
    "1:24  Each place of from is written as Sources names it ('slack:#web', 'slack:dm', 'github:owner/repo', 'gmail'), not 'Slack:#web'\n1:46  since is 'now', 'always' or a day like '2026-10-01'",
    RULE,
  ],
  [
    "when({ every: '1h' })",
    "1:8  A rule starts on each new item Inbox reads, not on every: write when({ inbox: { from: ['slack:#web'], since: 'now' } })",
    RULE,
  ],
] as [string, string, CompileOptions?][]) {
  test(when, () => {
    const result = compile(when, FUNCTIONS, { out: 'optional', ...options })
    assert.equal(result.ok ? triggerWords(result.trigger) : result.error, said)
  })
}

test('a comparison with an event that the program doesn’t listen to is refused', () => {
  const result = compile(
    "when({ event: 'lab.file.ran' })\nif (trigger.event === 'lab.kept') notify('x')",
    FUNCTIONS,
    { out: 'optional', ...LISTENS },
  )
  assert.equal(
    !result.ok && result.error,
    "2:5  trigger.event is never 'lab.kept': this program listens to 'lab.file.ran'",
  )
})

test('a condition lets through the events under which it can come out so', () => {
  const fired = (value: string, operator: '===' | '!==' = '==='): GraphCondition => ({
    kind: 'compare',
    left: { kind: 'result', node: 'when', path: ['trigger', 'event'] },
    operator,
    right: { kind: 'literal', value },
  })
  const other: GraphCondition = { kind: 'truthy', value: { kind: 'literal', value: 1 } }
  const both: GraphCondition = { kind: 'and', conditions: [fired('a.x'), other] }
  const through = (condition: GraphCondition, holds: boolean) => {
    const events = firedIf(condition, holds, ['a.x', 'a.y'])
    return events && [...events].join(' ')
  }
  assert.deepEqual(
    {
      same: [through(fired('a.x'), true), through(fired('a.x'), false)],
      other: through(fired('a.x', '!=='), true),
      and: [through(both, true), through(both, false)],
      or: through({ kind: 'or', conditions: [fired('a.x'), fired('a.y')] }, true),
      not: through({ kind: 'not', condition: fired('a.x') }, true),
    },
    { same: ['a.x', 'a.y'], other: 'a.y', and: ['a.x', undefined], or: 'a.x a.y', not: 'a.y' },
  )
})
