import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { HelperAgent } from '#packages/helpers'
import type { CodeSession } from '../types.ts'
import { agentsOn } from './agents.ts'

const agent = (more: Partial<HelperAgent>): HelperAgent => ({
  kind: 'agent',
  id: 'a',
  state: 'working',
  ...more,
})

test('a sub-agent’s news make its record, and its first end holds', () => {
  const events = [
    agent({ state: 'started', role: 'explorer', asked: 'x'.repeat(5_000) }),
    agent({ step: 's', tokens: 10 }),
    agent({ said: 'Found it' }),
    agent({ state: 'failed', result: 'No', ms: 5 }),
    agent({ state: 'done', result: 'Yes', step: 't' }),
  ]
  const none = {} as CodeSession
  const session = events.reduce((told, event, at) => agentsOn(told, event, 2, at), none)
  assert.deepEqual(session.agents, [
    {
      id: 'a',
      name: 'A helper of its own',
      kind: 'explorer',
      state: 'failed',
      started: 0,
      at: 4,
      ended: 3,
      asked: 'x'.repeat(2_000),
      tokens: 10,
      steps: ['2:s', '2:t'],
      said: [{ text: 'Found it', after: 1 }],
      result: 'No',
      ms: 5,
    },
  ])
})

test('what changes nothing gives the very record', () => {
  const begun = agentsOn({} as CodeSession, agent({ state: 'started' }), 1, 1)
  const session = agentsOn(begun, { kind: 'context', tokens: 5 }, 1, 2)
  assert.equal(session.context, 5)
  for (const event of [
    agent({ state: 'started', name: 'Again' }),
    agent({ id: 'unknown', state: 'done' }),
    { kind: 'context', tokens: 5 },
  ] as const) {
    assert.equal(agentsOn(session, event, 1, 3), session)
  }
})
