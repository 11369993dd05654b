import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { testApp } from '#packages/engine/test-app.ts'
import { type Chats, chats } from '../chats/chats.ts'
import { naming } from './naming.ts'

interface Options {
  /** Without a key OpenRouter isn’t connected. */
  env?: Record<string, string>
  /** The model fails when it is empty. */
  answer?: string
  /** What happens while the model thinks. */
  meanwhile?(all: Chats, chat: string): void
}

/** A chat after its first worked turn. */
async function answered(t: TestContext, { answer = 'Cats', meanwhile, ...options }: Options = {}) {
  const { e, model } = await testApp(t, undefined, options)
  const usage = { prompt_tokens: 10, completion_tokens: 5, cost: 0.01 }
  model.script(() => {
    meanwhile?.(all, chat)
    return answer ? { text: JSON.stringify({ name: answer }), usage } : { status: 402 }
  })
  const entries = e.agents.record
  const all = chats(e, entries)
  const { id: chat } = all.create('tell me of cats')
  const fields = { chat, exchange: 1 }
  entries.add({
    ...fields,
    kind: 'user',
    text: 'tell me of cats\n<file>',
    shown: 'tell me of cats',
  })
  entries.add({ ...fields, kind: 'assistant', text: 'They purr.' })
  const turn = e.runs.start({ app: 'chat', function: 'chat.start', origin: 'chat', what: '', chat })
  const nameAfter = naming(e, all, entries)
  const names = () => e.runs.children(turn.id)
  return { e, all, chat, nameAfter: () => nameAfter(chat, turn.id), names, model }
}

test('a chat is named once, from its words and the reply, at its own cost', async (t) => {
  const { all, chat, nameAfter, names, model } = await answered(t, {
    answer: '“All about cats.”\n',
  })
  await nameAfter()
  assert.deepEqual(
    { title: all.get(chat)?.title, named: all.get(chat)?.named },
    { title: 'All about cats', named: 'model' },
  )
  assert.match(
    JSON.stringify(model.chats[0]?.messages),
    /They asked:\\ntell me of cats\\n\\nThe first reply:\\nThey purr\./,
  )
  await nameAfter()
  const [run, ...more] = names()
  assert.deepEqual(
    [run?.function, run?.state, run?.what, run?.cost, run?.provider, more.length],
    ['chat.name', 'worked', 'Named the chat “All about cats”', 0.01, 'OpenRouter', 0],
  )
})

test('a chat is named with the model and the thinking set for quick work', async (t) => {
  const { e, nameAfter, model } = await answered(t)
  const quick = { model: '@openrouter/anthropic/claude-sonnet-5.5', effort: 'low' } as const
  e.models.who.setDefault('*', 'quick', quick)
  await nameAfter()
  const [asked] = model.chats
  assert.deepEqual(
    { model: asked?.model, reasoning: asked?.reasoning },
    { model: 'anthropic/claude-sonnet-5.5', reasoning: { effort: 'low' } },
  )
})

for (const [why, options, title, ends] of [
  ['there is no model for it', { env: {} }, 'tell me of cats', []],
  ['the model says nothing', { answer: ' ' }, 'tell me of cats', ['worked']],
  ['the model fails', { answer: '' }, 'tell me of cats', ['failed']],
  [
    'the person named it meanwhile',
    { meanwhile: (all, chat) => void all.rename(chat, 'Mine') },
    'Mine',
    ['worked'],
  ],
  [
    'it was deleted meanwhile',
    { meanwhile: (all, chat) => void all.update(chat, { gone: 1 }) },
    'tell me of cats',
    ['worked'],
  ],
] as [string, Options, string, string[]][]) {
  test(`a chat keeps its title when ${why}`, async (t) => {
    const { all, chat, nameAfter, names } = await answered(t, options)
    await nameAfter()
    await nameAfter()
    assert.equal(all.get(chat)?.title, title)
    assert.deepEqual(
      names().map(({ state }) => state),
      ends,
    )
    assert.ok(names().every(({ state, seen }) => state !== 'failed' || seen))
  })
}
