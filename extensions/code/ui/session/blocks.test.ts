import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { SessionItem, SubAgent } from '../../engine/types.ts'
import { type AgentBlock, type Block, blocksOf } from './blocks.ts'

const step = (id: string, at: number): SessionItem => ({
  kind: 'step',
  id: `1:${id}`,
  at,
  tool: 'Read',
  target: id,
  state: 'done',
})

const agent = (id: string, steps: string[], more: Partial<SubAgent> = {}): SubAgent => ({
  id,
  name: id,
  state: 'done',
  started: 3,
  at: 9,
  steps: steps.map((one) => `1:${one}`),
  said: [],
  ...more,
})

function drawnAs(block: Block | AgentBlock | AgentBlock['parts'][number]): string {
  if (block.kind === 'steps') return block.steps.map(drawnAs).join(' ')
  if (block.kind === 'step') return block.target
  if (block.kind === 'agent') return `${block.agent.id}(${block.parts.map(drawnAs).join(' ')})`
  return 'text' in block ? `“${block.text}”` : block.kind
}

test('sub-agents stand where they were started, with what they did', () => {
  const items: SessionItem[] = [
    { kind: 'me', at: 1, text: 'Go' },
    ...[step('a', 2), step('look', 3), step('b', 4), step('deeper', 5), step('c', 6), step('d', 7)],
    { kind: 'said', at: 8, text: 'Done' },
    { kind: 'note', at: 9, text: 'It broke off', tone: 'failed' },
  ]
  const agents = [
    agent('look', ['b', 'deeper'], { said: [{ text: 'Hm', after: 1 }] }),
    agent('deeper', ['c'], { parent: 'look' }),
    agent('late', [], { started: 10 }),
  ]
  const blocks = (error?: { line: string }) => blocksOf({ items, agents, error }).map(drawnAs)
  const whole = ['“Go”', 'a', 'look(b “Hm” deeper(c))', 'd', '“Done”', '“It broke off”', 'late()']
  assert.deepEqual(blocks(), whole)
  assert.deepEqual(
    blocks({ line: 'It broke off' }),
    whole.filter((words) => words !== '“It broke off”'),
  )
})

test('a question is told by its card alone', () => {
  const question = { ...step('ask', 2), tool: 'Question' } as SessionItem
  const card = { kind: 'ask', ask: { at: 2 } } as SessionItem
  assert.deepEqual(blocksOf({ items: [step('a', 1), question, card] }).map(drawnAs), ['a', 'ask'])
})

test('many changes in a row are several blocks, so that few are laid out at once', () => {
  const items = Array.from({ length: 50 }, (_, at) => ({ ...step(`${at}`, at), diff: [] }))
  const blocks = blocksOf({ items })
  assert.ok(blocks.length > 3)
  assert.equal(blocks.map(drawnAs).join(' '), items.map((_, at) => at).join(' '))
})
