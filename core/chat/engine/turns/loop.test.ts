import assert from 'node:assert/strict'
import { test } from 'node:test'
import { badInput } from '#packages/contracts'
import { type Engine, inEngine } from '#packages/engine'
import { bound } from '../bound.ts'
import { start } from '../start.ts'
import { calling, MODEL, startedChat } from '../test-chat.ts'

/** Until whoever a background job is for was woken with its end. */
async function told({ runs }: Engine, job: string) {
  while (runs.get(job)?.job?.woke === undefined) await new Promise(setImmediate)
}

/** A background job of the chat; ends it once called. */
function startJob(e: Engine, chat: string, what: string) {
  const run = e.runs.start({ app: 'oven', function: 'oven.bake', origin: 'chat', what })
  e.background.adopt(run, { agent: 'chat', session: chat, chat })
  return async () => {
    e.runs.end(run.id, 'worked')
    await told(e, run.id)
  }
}

const press = (call: string) => ({ words: call, told: `${call}.`, call, input: {} })
const lastSaid = ({ chats }: { chats: { messages: { content?: unknown }[] }[] }) =>
  JSON.stringify(chats.at(-1)?.messages.at(-1)?.content)

for (const [why, line, state, error] of [
  ['a call that broke breaks the turn', 'The oven is cold.', 'failed', 'The oven is cold.'],
  ['one that the person can mend doesn’t', 'GitHub isn’t connected.', 'done', undefined],
] as const) {
  test(`${why}, though the model answered after it`, async (t) => {
    const { e, loop, chat, add, model } = await startedChat(t)
    add('oven.make_cake', () => {
      throw badInput(line)
    })
    model.script(calling('oven.make_cake'))
    const { id } = await chat()
    assert.equal(loop.chats.get(id)?.state, state)
    const [row] = loop.chats.exchangeRuns(id)
    assert.equal(e.runs.get(row?.run ?? '')?.error?.line, error)
  })
}

test('a no to what a turn asked is no failure', async (t) => {
  const { e, loop, begin, rest, add, model } = await startedChat(t)
  add('spaces.delete', () => undefined, {
    asks: true,
    async run(_, { ask }) {
      await ask({ title: 'Delete it?', answers: [{ value: 'no', label: 'Don’t', kind: 'quiet' }] })
      return { state: 'failed', summary: 'You said no. Garden is still there.' }
    },
  })
  model.script(calling('spaces.delete'), { text: 'As you like.' })
  const { id } = await begin('Delete the garden')
  while (e.asks.waiting().length === 0) await new Promise(setImmediate)
  e.asks.answer(e.asks.waiting()[0]?.id ?? '', 'no')
  assert.equal((await rest(id))?.state, 'done')
  assert.equal(e.runs.get(loop.chats.exchangeRuns(id)[0]?.run ?? '')?.state, 'worked')
  assert.deepEqual(e.runs.unseenFailures(), [])
})

for (const [why, limit, run, state, line] of [
  ['no money', undefined, 'failed', 'failed', /^There is no money left on your OpenRouter account/],
  ['the person’s own limit', 0, 'worked', 'done', /monthly spending/],
] as const) {
  test(`a model that fails for ${why} leaves the chat ${state}`, async (t) => {
    const { e, loop, chat, model } = await startedChat(t)
    if (limit !== undefined) e.store.settings.set('spending', { limits: { openrouter: limit } })
    model.script({ status: 402 })
    const { id } = await chat('a cake')
    const ended = e.runs.get(loop.chats.exchangeRuns(id)[0]?.run ?? '')
    assert.deepEqual([loop.chats.get(id)?.state, ended?.state], [state, run])
    assert.match(ended?.error?.line ?? '', line)
    const entries = loop.record.of(id).filter(({ kind }) => kind === 'user' || kind === 'failed')
    assert.deepEqual(
      entries.map(({ text }) => text),
      ['a cake', ended?.error?.line],
    )
  })
}

test('what is said to a turn that can’t start stays in the chat', async (t) => {
  const { loop, rest } = await startedChat(t, { env: {} })
  const begun = loop.start('a cake', { pick: { model: '' } })
  const [chat = assert.fail()] = loop.chats.all()
  await Promise.all([begun, loop.say(chat, 'with rum')])
  assert.equal((await rest(chat.id))?.state, 'failed')
  assert.deepEqual(
    loop.record.of(chat.id).map(({ text }) => text),
    ['a cake', 'with rum', 'No model is set up.'],
  )
})

test('every cent of a turn is counted, once', async (t) => {
  const { e, loop, chat, model } = await startedChat(t, {
    judge: (questions) => ({
      answers: Object.fromEntries(
        Object.keys(questions).map((key) => [key, { type: 'score', score: 1 }]),
      ),
      usage: { cost: 0.01 },
    }),
  })
  const usage = (cost: number) => ({ usage: { prompt_tokens: 10, completion_tokens: 5, cost } })
  model.script({ ...calling('chat.none'), ...usage(0.2) }, usage(0.3))
  const { id } = await chat()
  const [row] = loop.chats.exchangeRuns(id)
  const judged = row?.trace?.find(({ kind }) => kind === 'pick')
  const judge = judged?.kind === 'pick' ? judged.cost : 0
  assert.ok(judge > 0)
  assert.equal(e.runs.costOf(row?.run ?? '')?.toFixed(2), (0.5 + judge).toFixed(2))
})

test('work that ends wakes its chat: at once, in the turn that runs, or after a press', async (t) => {
  const { e, loop, chat, rest, model, add } = await startedChat(t)
  const { id } = await chat()
  const woken = () => loop.chats.exchangeRuns(id).filter(({ woke }) => woke).length
  const job = (what: string) => startJob(e, id, what)

  await job('Baking one')()
  await rest(id)
  assert.equal(woken(), 1)
  assert.match(lastSaid(model), /Baking one/)

  const [two, three, four, five] = ['two', 'three', 'four', 'five'].map((n) => job(`Baking ${n}`))
  const answer = Promise.withResolvers<void>()
  model.script({ after: answer.promise })
  await loop.say(loop.chats.get(id) ?? assert.fail(), 'and now?')
  await two?.()
  answer.resolve()
  await rest(id)
  assert.equal(woken(), 1, 'the turn that ran was told')
  assert.match(lastSaid(model), /Baking two/)

  let baked = Promise.withResolvers<object>()
  add('oven.make_bread', () => baked.promise)
  const here = () => loop.chats.get(id) ?? assert.fail()
  const pressed = loop.press(here(), press('oven.make_bread'))
  await three?.()
  await four?.()
  baked.resolve({})
  await pressed
  await rest(id)
  assert.equal(woken(), 3)

  baked = Promise.withResolvers()
  const again = loop.press(here(), press('oven.make_bread'))
  await five?.()
  loop.stop(here())
  await again
  assert.deepEqual([woken(), loop.isRunning(id), here().state], [3, false, 'stopped'])
})

test('what a turn was told outlives its failure, and the person hears of work that ended', async (t) => {
  const { e, loop, begin, rest, model } = await startedChat(t)
  const failure = Promise.withResolvers<void>()
  model.script({ status: 402, after: failure.promise })
  const chat = await begin('a cake')
  await loop.say(chat, 'with rum')
  await startJob(e, chat.id, 'Baking bread')()
  failure.resolve()
  assert.equal((await rest(chat.id))?.state, 'done')
  assert.equal(loop.chats.exchangeRuns(chat.id).length, 2)
  assert.match(lastSaid(model), /Baking bread/)
  assert.match(JSON.stringify(model.chats.at(-1)), /with rum/)
})

test('what the model wrote before it broke off stays', async (t) => {
  const { loop, chat, model } = await startedChat(t)
  model.script({ text: 'Once upon a time', error: { message: 'Overloaded', code: 502 } })
  const { id, state } = await chat('a story')
  const replies = loop.record.of(id).filter(({ kind }) => kind === 'assistant')
  assert.deepEqual([state, replies.map(({ text }) => text)], ['failed', ['Once upon a time']])
})

test('work that a turn handed on is its own, though its model fails next', async (t) => {
  const { e, loop, chat, add, model, rest } = await startedChat(t)
  add('oven.bake', () => ({ task: e.tasks.add({ id: 'task-1', app: 'oven', title: 'Bread' }).id }))
  model.script(calling('oven.bake'), { status: 402 })
  const { id, apps } = await chat()
  const [task = assert.fail()] = e.tasks.open()
  assert.deepEqual(
    { apps, tasks: loop.chats.exchangeRuns(id)[0]?.tasks },
    { apps: ['oven'], tasks: [task.id] },
  )

  e.tasks.update(task.id, { state: 'done', summary: 'It rose.' })
  const [run = assert.fail()] = e.runs.open()
  e.runs.end(run.id, 'worked')
  await told(e, run.id)
  await rest(id)
  assert.match(lastSaid(model), /It said: It rose\./)
})

test('the chat is told of work that ends before its turn does', async (t) => {
  const { e, loop, chat, rest, add, model } = await startedChat(t)
  const run = (name: string) => e.runs.open().find((one) => one.function === name)?.id ?? ''
  add('oven.bake', () => ({ task: e.tasks.add({ id: 'task-1', app: 'oven', title: 'Bread' }).id }))
  add('oven.clean', () => {
    e.runs.end(run('oven.bake'), 'worked')
    return {}
  })
  model.script(calling('oven.bake'), calling('oven.clean'))
  const { id } = await chat('Bake, then clean')
  while (loop.chats.exchangeRuns(id).length < 2) await new Promise(setImmediate)
  await rest(id)
  assert.match(lastSaid(model), /Doing oven\.bake/)
})

test('what comes while a press runs is done after it', async (t) => {
  const { loop, chat, add, model, rest } = await startedChat(t)
  const moved = Promise.withResolvers<object>()
  add('files.move', () => moved.promise)
  add('files.list', () => ({ summary: 'Listed' }))
  const { id } = await chat()
  const here = () => loop.chats.get(id) ?? assert.fail()
  const first = loop.press(here(), press('files.move'))
  const second = loop.press(here(), press('files.list'))
  await loop.say(here(), 'and tidy up')
  await loop.say(here(), 'please')
  const messages = loop.record.of(id).flatMap(({ text, kind }) => (kind === 'user' ? text : []))
  assert.deepEqual(messages.slice(2), ['files.list.', 'and tidy up', 'please'], 'all are in sight')

  moved.resolve({ summary: 'Moved' })
  await Promise.all([first, second])
  await rest(id)
  const lines = loop.record.of(id).flatMap(({ exchange, text, kind }) => {
    return exchange > 1 && text && kind !== 'call' ? `${exchange} ${text}` : []
  })
  assert.deepEqual(lines, [
    ...['2 files.move.', '2 and tidy up', '2 Moved'],
    ...['3 files.list.', '3 Listed'],
    ...['4 please', '4 OK.'],
  ])
  assert.match(JSON.stringify(model.chats.at(-1)), /and tidy up.*please/)
})

test('Stop drops a press that waits, and nobody is told that it ran', async (t) => {
  const { loop, chat, add, rest } = await startedChat(t)
  add('files.move', () => new Promise(() => {}))
  add('files.trash', () => assert.fail())
  const { id } = await chat()
  const here = () => loop.chats.get(id) ?? assert.fail()
  const presses = [
    loop.press(here(), press('files.move')),
    loop.press(here(), press('files.trash')),
  ]
  loop.stop(here())
  await Promise.all(presses)
  assert.equal((await rest(id))?.state, 'stopped')
  assert.ok(!loop.record.of(id).some(({ text }) => text === 'files.trash.'))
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

test('Stop ends the tasks that a chat’s calls started', async (t) => {
  const { e, loop, chat, add, model } = await startedChat(t)
  add('oven.bake', () => ({ task: e.tasks.add({ id: 'task-1', app: 'oven', title: 'Bread' }).id }))
  model.script(calling('oven.bake'))
  const { id } = await chat()
  const [[run = assert.fail()], [task = assert.fail()]] = [e.runs.open(), e.tasks.open()]
  loop.stop(loop.chats.get(id) ?? assert.fail())
  await told(e, run.id)
  assert.equal(e.tasks.get(task.id)?.state, 'stopped')
})

test('what is asked for after Stop is done, though a call keeps the stopped turn', async (t) => {
  const { loop, begin, model, add, ask, rest } = await startedChat(t)
  add('oven.clean', () => ({ summary: 'Cleaned' }))

  async function stoppedInCall() {
    const [called, made] = [Promise.withResolvers<void>(), Promise.withResolvers<object>()]
    const name = `oven.make_${loop.chats.all().length}`
    add(name, () => {
      called.resolve()
      return made.promise
    })
    model.script(calling(name))
    const { id } = await begin('a cake')
    await called.promise
    loop.stop(loop.chats.get(id) ?? assert.fail())
    return { id, end: () => made.resolve({}) }
  }
  const secondTurn = async (chat: string) => {
    await rest(chat)
    return loop.record.of(chat).flatMap(({ exchange, kind, text }) => {
      return exchange === 2 && text ? `${kind}: ${text}` : []
    })
  }

  const typed = await stoppedInCall()
  const { body } = await ask<{ items: { text?: string }[] }>(`POST /chats/${typed.id}/messages`, {
    text: 'bread',
  })
  assert.equal(body.items.at(-1)?.text, 'bread', 'it is in sight at once')
  typed.end()
  assert.deepEqual(await secondTurn(typed.id), ['user: bread', 'assistant: OK.'])

  const clicked = await stoppedInCall()
  const pressed = loop.press(loop.chats.get(clicked.id) ?? assert.fail(), press('oven.clean'))
  clicked.end()
  await pressed
  assert.deepEqual(await secondTurn(clicked.id), ['user: oven.clean.', 'assistant: Cleaned'])
})

test('a turn can delete its own chat', async (t) => {
  const { e, begin, model, add, rest } = await startedChat(t)
  add('oven.clean', async () => {
    await e.things.remove(`chat:${id}`, true)
    return {}
  })
  model.script(calling('oven.clean'))
  const { id } = await begin('clean up')
  assert.equal(await rest(id), undefined)
})

test('a press that breaks ends its run', async (t) => {
  const { e, loop, add, chat } = await startedChat(t)
  // No number of this kind can be kept.
  add('oven.weigh', () => ({ data: { grams: 1n } }))
  const { id } = await chat()
  await assert.rejects(loop.press(loop.chats.get(id) ?? assert.fail(), press('oven.weigh')))
  assert.deepEqual([loop.chats.get(id)?.state, e.runs.open()], ['failed', []])
})

test('a turn that holds a phone’s words does to its end what those may ask for', async (t) => {
  const { loop, begin, add, model, rest } = await startedChat(t)
  const ran: string[] = []
  add('code.change', () => void ran.push('code.change'), { effect: ['runs'] })
  const phone = { id: 'phone-1', name: 'Pixel' }
  const chat = await begin('hello')
  await rest(chat.id)

  const answers = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  for (const answer of answers) {
    model.script({ ...calling('code.change'), after: answer.promise })
    await loop.say(chat, 'Change the code', [], phone)
    await loop.say(chat, 'What is the time?', [], null)
    answer.resolve()
    await rest(chat.id)
    assert.deepEqual(ran, [])
  }

  const moved = Promise.withResolvers<object>()
  add('files.move', () => moved.promise)
  const pressed = loop.press(chat, press('files.move'))
  await loop.say(chat, 'Change the code', [], phone)
  await loop.say(chat, 'What is the time?', [], null)
  model.script(calling('code.change'))
  moved.resolve({})
  await pressed
  await rest(chat.id)
  assert.deepEqual(ran, [], 'words that waited were the phone’s')

  model.script(calling('code.change'))
  await loop.say(chat, 'Change the code', [], null)
  await rest(chat.id)
  assert.deepEqual(ran, ['code.change'])
})

test('words that can’t be kept are refused, and the chat answers again once there is room', async (t) => {
  const { e, loop, chat, ask, model, rest } = await startedChat(t)
  const { id } = await chat()
  const say = (text: string) => ask(`POST /chats/${id}/messages`, { text })
  const { data } = e.store.db

  data.exec('pragma query_only = 1')
  const refused = [await say('a cake'), await ask('POST /requests', { text: 'a cake' })]
  data.exec('pragma query_only = 0')
  assert.deepEqual(
    refused.map(({ status }) => status),
    [500, 500],
  )

  const answer = Promise.withResolvers<void>()
  model.script({ after: answer.promise })
  await say('bread')
  data.exec('pragma query_only = 1')
  assert.equal((await say('with salt')).status, 500, 'a turn on its way can’t be told either')
  answer.resolve()
  await rest(id)
  data.exec('pragma query_only = 0')

  assert.equal((await say('rolls')).status, 200)
  assert.equal((await rest(id))?.state, 'done')
  assert.match(lastSaid(model), /rolls/)
  assert.equal(loop.record.of(id).at(-1)?.text, 'OK.')
  const ended = loop.chats.exchangeRuns(id).map(({ run }) => e.runs.get(run)?.state)
  assert.deepEqual(ended, ['worked', 'worked', 'worked'], 'the turn that had no room, too')
})

test('an answer that comes while the disk is full stays in sight, and is written later', async (t) => {
  const { e, loop, chat, ask, model, rest } = await startedChat(t)
  const { id } = await chat()
  const answer = Promise.withResolvers<void>()
  model.script({
    text: 'Rye, 500 g.',
    after: answer.promise,
    usage: { prompt_tokens: 10, completion_tokens: 5, cost: 0.25 },
  })
  const opened = async () => {
    const { body } = await ask<{ state: string; items: object[] }>(`GET /chats/${id}`)
    return { state: body.state, last: body.items.at(-1) }
  }
  await ask(`POST /chats/${id}/messages`, { text: 'How much flour?' })
  const { data } = e.store.db
  data.exec('pragma query_only = 1')
  answer.resolve()
  await rest(id)
  const reply = { kind: 'reply', markdown: 'Rye, 500 g.' }
  assert.partialDeepStrictEqual(await opened(), { state: 'working', last: reply })
  assert.equal((await ask(`POST /chats/${id}/stop`)).status, 200)

  data.exec('pragma query_only = 0')
  await ask(`POST /chats/${id}/stop`)
  assert.partialDeepStrictEqual(await opened(), { state: 'stopped', last: reply })
  const run = e.runs.get(loop.chats.exchangeRuns(id)[1]?.run ?? '')
  assert.deepEqual([run?.state, run?.cost], ['stopped', 0.25])
  const answers = loop.record.of(id).filter(({ kind }) => kind === 'assistant')
  assert.equal(answers.length, 2)

  loop.chats.move(id, 'working')
  await ask(`POST /chats/${id}/stop`)
  assert.equal((await opened()).state, 'stopped', 'though nothing runs in it')
})

test('a deleted chat does nothing more, and hears of its work once it is back', async (t) => {
  const { e, loop, begin, chat, add, ask, model, rest } = await startedChat(t)
  const called = Promise.withResolvers<void>()
  const runOf = (name: string) => e.runs.open().find((run) => run.function === name)?.id ?? ''
  add('oven.bake', () => ({ task: e.tasks.add({ id: 'bread', app: 'oven', title: 'Bread' }).id }))
  add('oven.clean', () => {
    called.resolve()
    const signal = e.runs.signalOf(runOf('oven.clean'))
    return new Promise((end) => signal.addEventListener('abort', () => end({})))
  })
  model.script(calling('oven.bake'), calling('oven.clean'))
  const { id } = await begin('Bake, then clean')
  await called.promise
  const bread = runOf('oven.bake')
  await ask(`DELETE /chats/${id}`)
  assert.deepEqual(
    e.runs.open().map((run) => run.function),
    ['oven.bake'],
    'what it handed on goes on',
  )

  e.runs.end(bread, 'worked')
  await told(e, bread)
  assert.deepEqual([loop.isRunning(id), loop.chats.exchangeRuns(id).length], [false, 1])
  const { body } = await ask<{ state: string }>(`POST /chats/${id}/restore`)
  assert.equal(body.state, 'working')
  await rest(id)
  assert.match(lastSaid(model), /Doing oven\.bake/)

  const other = await chat()
  const end = startJob(e, other.id, 'Baking rolls')
  await ask(`DELETE /chats/${other.id}`)
  await end()
  await loop.remove(loop.chats.get(other.id) ?? assert.fail())
  assert.deepEqual([loop.chats.get(other.id), loop.isRunning(other.id)], [undefined, false])
})

test('a chat deleted while it is answered leaves nothing', async (t) => {
  const { e, loop, begin, model, rest } = await startedChat(t)
  model.script({ text: 'Once upon', hangs: true })
  const chat = await begin('a story')
  while (!loop.chats.drafts.has(chat.id)) await new Promise(setImmediate)
  await e.things.remove(`chat:${chat.id}`, true)
  assert.equal(loop.isRunning(chat.id), false)
  await loop.say(chat, 'and then?')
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
  const { e, loop, chat, model } = await startedChat(t)
  const { id } = await chat('Rye bread, please')
  const empty = await loop.start('', { pick: { model: MODEL } })
  const asking = e.runs.start({ app: 'oven', function: 'oven.a', origin: 'chat', what: '' }).id
  const ask = (from = id) =>
    e.answer({ origin: 'chat', chat: from }, 'Which flour?', { app: 'oven', run: asking })
  const usage = { prompt_tokens: 10, completion_tokens: 5, cost: 0.1 }
  model.script(
    { text: ' Rye \n', usage },
    { text: 'unknown.' },
    { status: 402 },
    { text: 'Oat', usage },
  )
  assert.deepEqual([await ask(), await ask(), await ask()], ['Rye', undefined, undefined])
  const notes = loop.record.of(id).filter(({ kind }) => kind === 'note')
  assert.deepEqual(
    notes.map(({ text }) => text),
    ['Answered oven for you: Rye'],
  )
  assert.equal(await ask(empty.id), 'Oat')
  assert.equal(e.runs.get(asking)?.elsewhere?.OpenRouter, 0.1, 'that chat has no run of its own')
  const { cost = 0, provider } = e.runs.get(loop.chats.exchangeRuns(id)[0]?.run ?? '') ?? {}
  assert.deepEqual([provider, cost > 0.1], ['OpenRouter', true])
})
