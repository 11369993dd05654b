import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { AutomationRow, OpenAutomation } from '../../types/automations.ts'
import { raise } from '../events/raise.ts'
import { findAutomation, folderOf } from '../records/records.ts'
import { ADDED, acting } from '../test-automations.ts'

test('what is written by hand is approved as it was shown, acts, and shows how it stands', async (t) => {
  const { ask, write, within, ended } = await acting(t)
  const record = { id: 'au-hello', name: 'hello', title: 'Hello', made: 1, paused: true }
  write('automations/hello/automation.json', JSON.stringify(record))
  write('automations/hello/program.js', `${ADDED}\nnotify(input.item.name)\n`)
  const at = '/lab/automations/au-hello'
  const on = () => ask<OpenAutomation & { line?: string }>(`POST ${at}/on`)
  const early = await on()
  assert.deepEqual(
    [early.status, early.body.line],
    [400, 'Approve it first: it isn’t approved yet, so it can’t be on.'],
  )
  const { body: shown } = await ask<OpenAutomation>(`GET ${at}`)
  write('automations/hello/program.js', `${ADDED}\nnotify('b')\n`)
  const { hash } = shown.automation
  assert.equal((await ask(`POST ${at}/approve`, { hash })).status, 409)
  assert.equal((await ask(`POST ${at}/check`)).status, 200)

  const { body: written } = await ask<OpenAutomation>(`GET ${at}`)
  assert.partialDeepStrictEqual(written, {
    automation: {
      state: 'ready',
      listens: 'When a file added in Documents, in Documents › incoming',
    },
    checked: { foot: 'Checked once · 1 step held back · $0.00' },
    graph: { steps: [{ id: 'when' }, { says: 'Held back: would put in your Notifications: b' }] },
  })
  await ask(`POST ${at}/approve`, { hash: written.automation.hash })
  assert.equal((await ask(`POST ${at}/on`, { backlog: 'yes' })).status, 400)
  assert.equal((await on()).body.automation.standing, 'Approved · revision 1 · on')
  within(() => raise('lab.document.added', { path: 'documents/incoming/a', name: 'a' }))
  const [, run] = await ended('au-hello', 2)

  write('automations/hello/program.js', `${ADDED}\n\nnotify('b')\n`)
  const { body: changed } = await ask<OpenAutomation & { runs: object[] }>(`GET ${at}`)
  assert.partialDeepStrictEqual(changed, {
    automation: {
      standing: 'Not approved · 1 change since revision 1',
      on: false,
      last: { run: run?.id, state: 'done' },
    },
    checked: null,
    runs: [{ id: run?.id }],
  })
  const { body: trace } = await ask<{ nodes: object[] }>(`GET ${at}/runs/${run?.id}`)
  assert.equal(trace.nodes.length, 1)
  assert.equal((await ask(`GET ${at}/runs/..%2Fautomation`)).status, 404)
  const { body: left } = await ask<{ rows: AutomationRow[] }>(`DELETE ${at}`)
  assert.deepEqual(left, { rows: [] })
  assert.equal((await ask(`DELETE ${at}`)).status, 404)
})

test('an agent’s yes approves what it showed, and its no nothing', async (t) => {
  const { e, automate, within } = await acting(t)
  const id = await automate(`${ADDED}\nnotify('a')\n`, { on: false })
  const agent = { origin: 'chat', agent: 'chat' } as const
  const change = (input: object) =>
    within(() => e.dispatch('lab.change_automation', { id, ...input }, agent))
  const answer = async (value: string, before = () => {}) => {
    const card = change({ approve: true, on: true }).catch((error: Error) => error)
    while (e.asks.waiting().length === 0) await new Promise((goOn) => setTimeout(goOn, 5))
    const [ask] = e.asks.waiting()
    before()
    within(() => e.asks.answer(ask?.id ?? '', value))
    return { ask, card: await card }
  }
  const no = await answer('no')
  assert.equal(no.ask?.title, 'Approve “Look at what comes”?')
  assert.partialDeepStrictEqual(no.card, {
    state: 'failed',
    summary: 'Not changed: the person said no.',
  })
  const later = () =>
    within(() => folderOf(findAutomation(id)).writeBytes('program.js', `${ADDED}\nnotify('b')\n`))
  const { card: late } = await answer('yes', later)
  assert.ok(late instanceof Error && 'status' in late && late.status === 409, String(late))
  const { card } = await answer('yes')
  assert.partialDeepStrictEqual(card, {
    summary: 'Approved “Look at what comes”.',
    data: { on: true },
  })
  const off = await change({ on: false })
  assert.equal(off.summary, '“Look at what comes” is off.')
  await assert.rejects(change({ backlog: true }), {
    message: 'Say what to change: approve: true, on, or name.',
  })
})
