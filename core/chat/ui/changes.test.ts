import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { EngineEvent } from '#packages/contracts'
import type { ChatView } from '../engine/view/types.ts'
import { changesChat } from './changes.ts'

const resting = { id: 'c1', state: 'done', items: [] as unknown } as ChatView
const asking = { ...resting, state: 'waiting' } as const
const drawing = {
  ...resting,
  items: [{ kind: 'work', work: { app: 'design', state: 'working' } }] as unknown,
} as ChatView

const writing = {
  ...resting,
  state: 'working',
  items: [{ kind: 'reply', live: true, markdown: 'It is' }] as unknown,
} as ChatView

const draft = (id: string): EngineEvent => ({ kind: 'app', app: 'chat', what: 'draft', id })
const step = (app: string): EngineEvent => ({ kind: 'step', run: 'run-1', app })

for (const [what, view, event, changes] of [
  ['its own words as they come', resting, draft('c1'), true],
  ['more words of the reply at its end', writing, draft('c1'), false],
  ['those of another chat', asking, draft('c2'), false],
  ['what is only told to the inspector', asking, { ...draft('c1'), what: 'turn' }, false],
  ['a turn that begins', resting, { kind: 'run', id: 'run-1', app: 'chat', chat: 'c1' }, true],
  ['a step, while it works', asking, step('chat'), true],
  ['a step of another chat, at rest', resting, step('chat'), false],
  ['what the app does that works for it', drawing, step('design'), true],
  ['what an app does for others', drawing, step('spaces'), false],
] as [string, ChatView, EngineEvent, boolean][]) {
  test(`${changes ? 'read anew' : 'left as it is'}: ${what}`, () => {
    assert.equal(changesChat('c1', view)(event), changes)
  })
}
