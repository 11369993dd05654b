import assert from 'node:assert/strict'
import { test } from 'node:test'
import { badInput, TessaryError } from '#packages/contracts'
import { type Engine, inEngine } from '#packages/engine'
import { bound } from '../bound.ts'
import { start } from '../start.ts'
import { calling, MODEL, startedChat } from '../test-chat.ts'

/** Until whoever a background job is for was woken with its end. */
async function told({ runs }: Engine, job: string) {
  while (runs.get(job)?.job?.woke === undefined) await new Promise(setImmediate)
}

for (const [why, line, state, error] of [
  ['a call that broke breaks the turn', 'The oven is cold.', 'failed', 'The oven is cold.'],
  ['one that the person can mend doesn’t', 'GitHub isn’t connected.', 'done', undefined],
] as const) {
  test(`${why}, though the model answered after it`, async (t) => {
    const { e, loop, chat, add, script } = await startedChat(t)
    add('oven.make_cake', () => {
      throw badInput(line)
    })
    script(() => calling('oven.make_cake'))
    const { id } = await chat()
    assert.equal(loop.chats.get(id)?.state, state)
    const [row] = loop.chats.exchangeRuns(id)
    assert.equal(e.runs.get(row?.run ?? '')?.error?.line, error)
  })
}

for (const [line, run, state] of [
  ['Your monthly spending of $5.00 on Box is used up.', 'worked', 'done'],
  ['Box didn’t answer.', 'failed', 'failed'],
] as const) {
  test(`a model that fails with “${line}” leaves the chat ${state}`, async (t) => {
    const { e, loop, chat, script } = await startedChat(t)
    script(() => Promise.reject(new TessaryError(line, { fix: 'Wait.' })))
    const { id } = await chat('a cake')
    const [row] = loop.chats.exchangeRuns(id)
    const ended = e.runs.get(row?.run ?? '')
    assert.deepEqual(
      [loop.chats.get(id)?.state, ended?.state, ended?.error?.line],
      [state, run, line],
    )
    const said = loop.record.of(id).filter(({ kind }) => kind === 'user' || kind === 'failed')
    assert.deepEqual(
      said.map(({ text }) => text),
      ['a cake', line],
    )
  })
}

test('what is said to a turn that can’t start stays in the chat', async (t) => {
  const looked = Promise.withResolvers<void>()
  const chatModels = async () => {
    await looked.promise
    return { models: [], groups: [], mostUsed: [], pick: { model: '' } }
  }
  const { loop, rest } = await startedChat(t, { chatModels })
  const chat = loop.start('a cake', { pick: { model: '' } })
  loop.say(chat, 'with rum')
  looked.resolve()
  await rest(chat.id)
  assert.deepEqual(
    loop.record.of(chat.id).map(({ text }) => text),
    ['a cake', 'with rum', 'No model is set up.'],
  )
})

test('a chat whose next turn can’t start is failed', async (t) => {
  const { loop, rest } = await startedChat(t, { chatModels: () => Promise.reject(new Error()) })
  const chat = loop.start('', { pick: { model: '' } })
  loop.say(chat, 'a cake')
  assert.equal((await rest(chat.id))?.state, 'failed')
})

test('every cent of a turn is counted, once', async (t) => {
  const { e, loop, chat, script } = await startedChat(t, {
    judge: {
      off: () => undefined,
      score: async (_, questions) => ({
        scores: Object.fromEntries(Object.keys(questions).map((key) => [key, 1])),
        cost: 0.01,
      }),
    },
  })
  script(
    () => ({ ...calling('chat.none'), cost: 0.2 }),
    () => ({ cost: 0.3 }),
  )
  const { id } = await chat()
  const [row] = loop.chats.exchangeRuns(id)
  const judged = row?.trace?.find(({ kind }) => kind === 'pick')
  const judge = judged?.kind === 'pick' ? judged.cost : 0
  assert.ok(judge > 0)
  assert.equal(e.runs.costOf(row?.run ?? '')?.toFixed(2), (0.5 + judge).toFixed(2))
})

test('work that ends wakes its chat: at once, in the turn that runs, or after a press', async (t) => {
  const { e, loop, chat, rest, asked, script, add } = await startedChat(t)
  const { id } = await chat()
  const woken = () => loop.chats.exchangeRuns(id).filter(({ woke }) => woke).length
  /** A job of the chat, and its end. */
  const job = (what: string) => {
    const run = e.runs.start({ app: 'oven', function: 'oven.bake', origin: 'chat', what })
    e.background.adopt(run, { agent: 'chat', session: id, chat: id })
    return async () => {
      e.runs.end(run.id, 'worked')
      await told(e, run.id)
    }
  }

  await job('Baking one')()
  await rest(id)
  assert.equal(woken(), 1)
  assert.match(String(asked.at(-1)?.messages.at(-1)?.content), /Baking one/)

  const [two, three, four, five] = ['two', 'three', 'four', 'five'].map((n) => job(`Baking ${n}`))
  const answer = Promise.withResolvers<object>()
  script(() => answer.promise)
  loop.say(loop.chats.get(id) ?? assert.fail(), 'and now?')
  await two?.()
  answer.resolve({})
  await rest(id)
  assert.equal(woken(), 1, 'the turn that ran was told')
  assert.match(String(asked.at(-1)?.messages.at(-1)?.content), /Baking two/)

  const press = { words: 'Bake', told: 'Bake.', call: 'oven.make_bread', input: {} }
  let baked = Promise.withResolvers<object>()
  add('oven.make_bread', () => baked.promise)
  const now = () => loop.chats.get(id) ?? assert.fail()
  const pressed = loop.press(now(), press)
  await three?.()
  await four?.()
  baked.resolve({})
  await pressed
  await rest(id)
  assert.equal(woken(), 3)

  baked = Promise.withResolvers()
  const again = loop.press(now(), press)
  await five?.()
  loop.stop(now())
  await again
  assert.deepEqual([woken(), loop.isRunning(id), now().state], [3, false, 'stopped'])
})

test('Stop ends the chat’s background jobs, and their end starts no new turn', async (t) => {
  const { e, loop, chat } = await startedChat(t)
  const { id } = await chat()
  const run = e.runs.start({ app: 'oven', function: 'oven.bake', origin: 'chat', what: 'Baking' })
  e.background.adopt(run, { agent: 'chat', session: id, chat: id })
  loop.stop({ ...(loop.chats.get(id) ?? assert.fail()) })
  await told(e, run.id)
  assert.equal(e.runs.get(run.id)?.state, 'stopped')
  assert.deepEqual([loop.isRunning(id), loop.chats.exchangeRuns(id).length], [false, 1])
})

test('a task that a call started hands back what came of it, or ends with Stop', async (t) => {
  const { e, loop, chat, add, script, asked, rest } = await startedChat(t)
  add('oven.bake', () => {
    const { id } = e.tasks.add({ id: `task-${asked.length}`, app: 'oven', title: 'Bread' })
    return { task: id }
  })
  async function baking() {
    script(() => calling('oven.bake'))
    const { id } = await chat()
    const [run] = e.runs.open()
    const [task] = e.tasks.open()
    return { id, run: run?.id ?? '', task: task?.id ?? '' }
  }

  const done = await baking()
  e.tasks.update(done.task, { state: 'done', summary: 'It rose.' })
  e.runs.end(done.run, 'worked')
  await told(e, done.run)
  await rest(done.id)
  assert.match(String(asked.at(-1)?.messages.at(-1)?.content), /^It said: It rose\.$/m)

  const stopped = await baking()
  loop.stop(loop.chats.get(stopped.id) ?? assert.fail())
  await told(e, stopped.run)
  assert.equal(e.tasks.get(stopped.task)?.state, 'stopped')
})

test('what is asked for after Stop is done, though a call keeps the stopped turn', async (t) => {
  const { loop, script, add, ask, rest } = await startedChat(t)
  add('oven.clean', () => ({ summary: 'Cleaned' }))
  const press = { words: 'Clean', told: 'Clean.', call: 'oven.clean', input: {} }

  async function stoppedInCall() {
    const [called, made] = [Promise.withResolvers<void>(), Promise.withResolvers<object>()]
    const name = `oven.make_${loop.chats.all().length}`
    add(name, () => {
      called.resolve()
      return made.promise
    })
    script(() => calling(name))
    const { id } = loop.start('a cake', { pick: { model: MODEL } })
    await called.promise
    loop.stop(loop.chats.get(id) ?? assert.fail())
    return { id, end: () => made.resolve({}) }
  }
  const said = async (chat: string) => {
    await rest(chat)
    return loop.record.of(chat).flatMap(({ exchange, kind, text }) => {
      return exchange === 2 && text ? `${kind}: ${text}` : []
    })
  }

  const written = await stoppedInCall()
  const { body } = await ask(`POST /chats/${written.id}/messages`, { text: 'bread' })
  assert.equal(body.items.at(-1).text, 'bread', 'it is in sight at once')
  written.end()
  assert.deepEqual(await said(written.id), ['user: bread', 'assistant: OK.'])

  const clicked = await stoppedInCall()
  const pressed = loop.press(loop.chats.get(clicked.id) ?? assert.fail(), press)
  clicked.end()
  await pressed
  assert.deepEqual(await said(clicked.id), ['user: Clean.', 'assistant: Cleaned'])
})

test('a turn can delete its own chat', async (t) => {
  const { e, loop, script, add, rest } = await startedChat(t)
  add('oven.clean', async () => {
    await e.things.remove(`chat:${id}`, true)
    return {}
  })
  script(() => calling('oven.clean'))
  const { id } = loop.start('clean up', { pick: { model: MODEL } })
  assert.equal(await rest(id), undefined)
})

test('a press that breaks ends its run', async (t) => {
  const { e, loop, add, chat } = await startedChat(t)
  // No number of this kind can be kept.
  add('oven.weigh', () => ({ data: { grams: 1n } }))
  const press = { words: 'Weigh', told: 'Weigh.', call: 'oven.weigh', input: {} }
  const { id } = await chat()
  await assert.rejects(loop.press(loop.chats.get(id) ?? assert.fail(), press))
  assert.deepEqual([loop.chats.get(id)?.state, e.runs.open()], ['failed', []])
})

test('a chat deleted while it is answered leaves nothing', async (t) => {
  const { e, loop, script, rest } = await startedChat(t)
  script(({ onText, signal }) => {
    onText?.('Once upon')
    return new Promise((_, reject) => {
      signal?.addEventListener('abort', () => reject(new Error('stopped')))
    })
  })
  const chat = loop.start('a story', { pick: { model: MODEL } })
  while (!loop.chats.drafts.has(chat.id)) await new Promise(setImmediate)
  await e.things.remove(`chat:${chat.id}`, true)
  assert.equal(loop.isRunning(chat.id), false)
  loop.say(chat, 'and then?')
  await rest(chat.id)
  assert.deepEqual(
    [
      loop.chats.get(chat.id),
      loop.chats.exchangeRuns(chat.id),
      loop.record.of(chat.id),
      loop.record.sessions.get(chat.id),
      loop.chats.sent.find('chat = ?', [chat.id]),
    ],
    [undefined, [], [], undefined, []],
  )
})

test('what an engine that crashed left is tidied', async (t) => {
  const { e, loop, chat } = await startedChat(t)
  const [open, gone] = [await chat('one'), await chat('two')]
  const { at } = loop.chats.move(open.id, 'working') ?? assert.fail()
  loop.chats.update(gone.id, { gone: 1 })
  await inEngine(e, () => start(bound()))
  const { state, at: after } = loop.chats.get(open.id) ?? assert.fail()
  assert.deepEqual([state, after, loop.chats.get(gone.id)], ['stopped', at, undefined])
})

test('a chat answers what a function asks, when it says so', async (t) => {
  const { e, loop, chat, script } = await startedChat(t)
  const { id } = await chat('Rye bread, please')
  const ask = () =>
    e.answer({ origin: 'chat', chat: id }, 'Which flour?', { app: 'oven', run: 'run-1' })
  script(
    () => ({ text: ' Rye \n', cost: 0.1 }),
    () => ({ text: 'unknown.' }),
    () => Promise.reject(new Error('offline')),
  )
  assert.deepEqual([await ask(), await ask(), await ask()], ['Rye', undefined, undefined])
  const notes = loop.record.of(id).filter(({ kind }) => kind === 'note')
  assert.deepEqual(
    notes.map(({ text }) => text),
    ['Answered oven for you: Rye'],
  )
  assert.equal(e.runs.costOf(loop.chats.exchangeRuns(id)[0]?.run ?? ''), 0.1)
})
