import { join } from 'node:path'
import { engine, inEngine, load, mount, ownCall, server } from '#packages/engine'
import type { ChatAnswer, ChatRequest } from '#packages/llm'
import { bound } from '../core/chat/engine/bound.ts'

/*
 * What a chat’s length adds to the two things that people wait for: the chat opened again, which
 * the window does with every few words that stream in, and a message answered. A chat of 10 turns
 * with 10 calls each is the floor for one of 500. Opened, a chat can’t take less than writing and
 * reading its JSON does, which is measured beside it.
 */

const CALLS = 10
const TIMES = 30
/** The pieces of one streamed answer. */
const PIECES = 10_000
const MODEL = '@bench/model'

async function measure(turns: number) {
  const e = engine({ memory: true, quiet: true, env: {} })
  const apps = await load([join(import.meta.dirname, '../core/chat')])
  mount(e, apps)
  const door = server(e, { token: 'a token', apps })
  let pieces = 1
  Object.assign(e.llm, {
    async chat({ onDelta }: ChatRequest): Promise<ChatAnswer> {
      for (let n = 0; n < pieces; n++) onDelta?.({ text: 'word ' })
      const usage = { in: 1, out: 1 }
      return {
        text: 'word '.repeat(pieces),
        calls: [],
        cost: null,
        usage,
        model: MODEL,
        finish: 'stop',
      }
    },
  })
  await inEngine(e, async () => {
    for (const app of apps) await app.start?.(e)
  })
  const { loop } = inEngine(e, bound)
  const { id } = await loop.start('', { pick: { model: MODEL } })
  fill(turns)

  async function median(work: () => Promise<unknown>, times = TIMES) {
    const taken: number[] = []
    for (let n = 0; n < times; n++) {
      const from = performance.now()
      await work()
      taken.push(performance.now() - from)
    }
    return taken.sort((a, b) => a - b)[times >> 1] ?? Number.NaN
  }
  const opened = async () => {
    const answer = await door.request(`/chats/${id}`, {}, ownCall({ origin: 'button' }))
    return answer.text()
  }
  async function answered() {
    const chat = loop.chats.get(id)
    if (chat) await loop.say(chat, 'Go on')
    await loop.ended(id)
  }

  const view = JSON.parse(await opened())
  const json = () => new Response(JSON.stringify(view)).text()
  const medians = {
    open: await median(opened),
    json: await median(json),
    answer: await median(answered),
    stream: 0,
  }
  pieces = PIECES
  medians.stream = await median(answered, 5)
  e.close()
  return medians

  function fill(turns: number) {
    const { chats, record } = loop
    record.sessions.entries.batch(() => {
      for (let exchange = 1; exchange <= turns; exchange++) {
        const at = { chat: id, exchange }
        const { id: run, started } = e.runs.start({
          app: 'chat',
          function: 'chat.reply',
          origin: 'chat',
          what: 'Looking',
          chat: id,
        })
        record.add({ kind: 'user', ...at, text: 'question '.repeat(20) })
        for (let n = 0; n < CALLS; n++) {
          const call = { id: `${exchange}-${n}`, name: 'call', args: { name: 'chat.search' } }
          e.runs.step(run, 'Searched your chats', { state: 'done' })
          record.add({ kind: 'call', ...at, call })
          record.add({ kind: 'result', ...at, call, result: 'found '.repeat(50) })
        }
        record.add({ kind: 'assistant', ...at, text: 'answer '.repeat(50) })
        e.runs.end(run, 'worked')
        const row = { id: `${id}:${exchange}`, chat: id, n: exchange, run, started }
        chats.exchanges.put({ ...row, ended: started })
      }
    })
  }
}

await measure(10)
const [short, long] = [await measure(10), await measure(500)]
for (const [what, words] of [
  ['open', 'the chat opened again'],
  ['json', '  its JSON alone'],
  ['answer', 'a message answered'],
  ['stream', `an answer in ${PIECES} pieces`],
] as const) {
  const ratio = (long[what] / short[what]).toFixed(1)
  console.log(
    `${words}: ${short[what].toFixed(2)} ms at 10 turns, ${long[what].toFixed(2)} ms at 500: ratio ${ratio}`,
  )
}
