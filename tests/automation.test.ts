import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import type { Ask } from '#packages/contracts'
import { runsIn, threadLines } from '#packages/programs'
import { automationHost } from './automation-host.ts'

const PROGRAM = `const seen = recall('count', { default: 0 })
const count = compute((n) => n + 1, await seen)
const sent = call('mail.send_note', { text: \`Report \${await count}\` })
notify(\`Report \${await count} is out\`).after(await sent)
remember('count', await count)
out(await count)
`

test('an agent writes an automation, and it runs as the person approved it', async (t) => {
  const { e, model, add, folder, told, ...host } = await automationHost(t)
  const notes: unknown[] = []
  const send = ({ text }: Record<string, unknown>) => ({ summary: `${notes.push(text)} sent` })
  add('mail.send_note', send, { input: z.object({ text: z.string() }), effect: ['sends'] })

  const calls = [
    { name: 'write_file', arguments: { path: 'automation.json', content: '{"paused":false}' } },
    { name: 'write_file', arguments: { path: 'program.js', content: PROGRAM } },
    { name: 'save', arguments: { name: 'Reports' } },
    { name: 'try' },
  ]
  model.script(...calls.map((call) => ({ calls: [call] })), { text: 'It sends you a report.' })
  await host.say('Send me a report')
  const results = e.sessions.of('report-1').flatMap((entry) => {
    return entry.kind === 'result' ? (entry.result?.split('\n', 1) ?? []) : []
  })
  assert.deepEqual(results, [
    "Not run: automation.json is the automation's own record. Write program.js, scripts/ or assets/.",
    'Wrote program.js.',
    'Saved “Reports”. Wrote program.js +6. It is not approved: the person approves it in Spaces. Now try it once.',
    'Ran it once, holding back what it changes: it would remember count; one change would be made elsewhere (does mail.send_note) · $0.00',
  ])
  assert.deepEqual({ notes, told }, { notes: [], told: [] })
  await assert.rejects(host.run, /isn’t approved/)

  /** Runs it, and does something about it once it asks the person. */
  async function run(asked: (ask: Ask) => unknown) {
    const running = host.run()
    while (e.asks.waiting().length === 0) await new Promise(setImmediate)
    for (const ask of e.asks.waiting()) asked(ask)
    const { state, reason } = await running
    return reason === undefined ? state : `${state}: ${reason}`
  }
  host.approve()
  assert.equal(await run(({ id }) => e.asks.answer(id, 'yes')), 'done')
  assert.equal(
    await run(({ id }) => e.asks.answer(id, 'no')),
    'failed: sent was refused: Not run: the person said no.',
  )
  assert.match(await run((ask) => e.runs.stop(e.runs.get(ask.run ?? '')?.parent ?? '')), /^stopped/)
  assert.deepEqual(
    { notes, told, memory: folder.readJson('state.json') },
    { notes: ['Report 1'], told: ['Report 1 is out'], memory: { count: 1 } },
  )

  host.edit(PROGRAM.replace('Report', 'Note'))
  await assert.rejects(host.run, /isn’t approved/)
  host.edit(PROGRAM)
  assert.equal(await run(({ id }) => e.asks.answer(id, 'yes')), 'done')
  assert.deepEqual(
    [...runsIn(folder)].map(({ state, check }) => (check ? `${state}, a try` : state)),
    ['done', 'stopped', 'failed', 'done', 'done, a try'],
  )
  assert.deepEqual(
    threadLines(e.sessions.of('report-1')).map((line) => ('line' in line ? line.line : line.text)),
    [
      'Send me a report',
      'It sends you a report.',
      'Wrote program.js +6',
      'You approved revision 1',
      'I changed it myself: Changed program.js +1 −1.',
      'Changed program.js +1 −1',
      'I changed it myself: Changed program.js +1 −1.',
      'Changed program.js +1 −1',
    ],
  )
})
