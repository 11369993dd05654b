import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { Card } from '#packages/contracts'
import { type FakeTurn, fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode, until } from '../test-code.ts'
import type { HelperCard, SessionView } from '../types.ts'

async function started(t: TestContext, turns: FakeTurn[]) {
  const app = await testCode(t, fakeHelper(turns).driver)
  return {
    ...app,
    async read(name: string, input: object) {
      const { body } = await app.ask<Card>(`POST /functions/code.${name}`, { input })
      return body
    },
  }
}

test('a session’s card tells that it asks, and how it ended', async (t) => {
  const { e, read, start, over, project } = await started(t, [
    { steps: [{ kind: 'ask', id: 'a', text: 'It wants to make it', tool: 'Bash', input: {} }] },
    { end: { ok: false, detail: 'No room.' } },
  ])
  const card = async (session: string) => {
    const { summary, data } = await read('session', { session })
    const { started: _, ended, ...card } = (data as { card: HelperCard }).card
    return { summary, ended: ended !== undefined, card }
  }
  const session = await start('Make it')
  const [ask] = await until(() => e.asks.waiting().length > 0 && e.asks.waiting())
  const view = {
    kind: 'helper',
    helper: 'claude-code',
    name: 'Claude Code',
    title: 'Make it',
    where: project.folder,
    project: 'shop',
    secs: 1,
    plan: 'on your Claude plan',
    open: `#/code/shop/session/${session.id}`,
  }
  assert.deepEqual(await card(session.id), {
    summary: 'Make it: still on it.',
    ended: false,
    card: { ...view, state: 'working', waiting: true },
  })
  e.asks.answer(String(ask?.id), 'yes')
  await over(session)
  assert.deepEqual(await card(session.id), {
    summary: 'Make it: done.',
    ended: true,
    card: { ...view, state: 'done' },
  })
  const failed = await start('Make it')
  await over(failed)
  const { summary, card: ended } = await card(failed.id)
  assert.deepEqual(
    { summary, result: ended.result },
    { summary: 'Make it: failed.', result: 'Claude Code stopped before it finished.' },
  )
})

test('a sub-agent that its session’s end cut off has stopped', async (t) => {
  const agent = { kind: 'agent', id: 'a', state: 'started', name: 'Look' } as const
  const { ask, start, over } = await started(t, [{ steps: [agent] }])
  const { id } = await over(await start('Look around'))
  const { body } = await ask<SessionView>(`GET /code/sessions/${id}`)
  assert.deepEqual(
    body.agents?.map(({ name, state }) => [name, state]),
    [['Look', 'stopped']],
  )
})

test('sessions are listed by what is asked for first', async (t) => {
  const { read, start, over, project, ask } = await started(t, [
    {},
    { steps: [() => new Promise(() => {})] },
  ])
  await over(await start('Paint the cart red'))
  const working = await start('Say hi')
  const list = async (input: object) => {
    const { summary, open, data } = await read('sessions', input)
    return [summary, open, (data as { title: string }[]).map(({ title }) => title).join()]
  }
  const all = ['2 sessions, 1 at work', '#/code', 'Say hi,Paint the cart red']
  assert.deepEqual(await list({}), all)
  assert.deepEqual(await list({ limit: 1 }), ['1 session, 1 at work', '#/code', 'Say hi'])
  assert.deepEqual(await list({ project: project.folder }), [all[0], '#/code/shop', all[2]])
  assert.deepEqual(await list({ working: true, words: ' ' }), [
    '1 session, 1 at work',
    '#/code',
    'Say hi',
  ])
  assert.deepEqual(await list({ working: true, words: 'cart' }), [
    '1 session',
    '#/code',
    'Paint the cart red',
  ])
  assert.deepEqual(await list({ words: 'till' }), ['No sessions', '#/code', ''])
  await ask(`POST /code/sessions/${working.id}/stop`)
  await over(working)
  await ask('POST /code/projects/shop/remove')
  assert.deepEqual(await list({}), ['No sessions', '#/code', ''])
})
