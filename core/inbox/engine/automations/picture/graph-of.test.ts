import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { testApp } from '#packages/engine/test-app.ts'
import { EVENTS } from '../events/test-events.ts'
import { graphOf } from './graph-of.ts'

/** Each step as "column/lane id: word < what it follows". */
async function pictured(t: TestContext, program: string) {
  const { e, add } = await testApp(t)
  add('slack.send', () => ({ summary: 'Sent' }))
  const compiled = e.workflow.compile(program, { events: EVENTS, out: 'optional' })
  assert.ok(compiled.ok, compiled.ok ? '' : compiled.error)
  const { graph, trigger } = compiled
  const picture = graphOf(graph, trigger?.events ?? [], { llm: '@openrouter/acme/m1' }, EVENTS)
  const { steps, joins } = picture
  return {
    steps,
    lines: steps.map(({ id, col, lane, word }) => {
      const follows = joins.filter(({ to }) => to === id).map(({ from }) => from)
      return `${col}/${lane} ${id}: ${word}${follows.length > 0 ? ` < ${follows.join(' ')}` : ''}`
    }),
  }
}

const CASES: [why: string, program: string, lines: string[]][] = [
  ['runs by hand', `notify('Hi')`, ['0/0 when: by hand', '1/0 notify-1: notify < when']],
  [
    'waits for both, and what has no box is seen through',
    `when({ event: 'whatsapp.message', in: 'Team' })
     const gist = summarize({ state: input.item.text })
     const tone = llm({ prompt: input.item.text })
     const long = compute((text) => text.length, (await gist).text)
     notify(\`\${await long} \${(await tone).text}\`)`,
    [
      '0/0 when: Team',
      '1/-0.5 gist: summarize < when',
      '1/0.5 tone: ask < when',
      '2/0 await-notify-5: await < gist tone',
      '3/0 notify-5: notify < await-notify-5',
    ],
  ],
  [
    'one diamond for all that a condition guards, and a list’s items come from it',
    `when({ event: 'whatsapp.message' })
     const facts = extract({ state: input.item.text, fields: { names: 'the names: list' } })
     if ((await facts).names.length > 1) {
       notify('Several')
       for (const name of (await facts).names) notify(name)
     }`,
    [
      '0/0 when: message',
      '1/0 facts: read fields < when',
      '2/0 if-1: if < facts',
      '3/-0.5 notify-4: notify < if-1',
      '3/0.5 notify-5: notify < if-1',
    ],
  ],
  [
    'several whens start what is theirs, or any of them does',
    `when({ event: 'sentry.issue.new', in: 'web' })
     when({ event: 'sentry.issue.regressed', in: 'web' })
     if (trigger.event === 'sentry.issue.new') notify('New')
     const ask = llm({ prompt: input.item.title })
     notify((await ask).text)`,
    [
      '0/-0.5 when-1: web',
      '0/0.5 when-2: regressed · web',
      '1/-0.5 notify-3: notify < when-1',
      '1/0.5 or-1: or < when-1 when-2',
      '2/0.5 ask: ask < or-1',
      '3/0.5 notify-5: notify < ask',
    ],
  ],
]

for (const [why, program, lines] of CASES) {
  test(`the picture of a program that ${why}`, async (t) => {
    assert.deepEqual((await pictured(t, program)).lines, lines)
  })
}

test('what a step says of itself', async (t) => {
  const { steps } = await pictured(
    t,
    `when({ event: 'gmail.mail', in: 'INBOX' })
     const send = call('slack.send', {})
     const easy = noul({ state: input.item.subject, instructions: 'Is it easy?' })
     const words = llm({ prompt: 'Hi', model: '@anthropic/claude-haiku-5.5' })
     if ((await easy).noul > 0.5) notify((await words).text)`,
  )
  assert.deepEqual(
    steps.slice(0, 4).map(({ kind, mark, says }) => [kind, mark, says]),
    [
      ['connector', 'gmail', 'when: gmail.mail in INBOX · each new one read as input.item'],
      ['connector', 'slack', 'send: slack.send'],
      ['model', 'zizizeru', 'easy = noul(…): Is it easy?'],
      ['model', 'anthropic', 'words = llm(…) on @anthropic/claude-haiku-5.5'],
    ],
  )
})
