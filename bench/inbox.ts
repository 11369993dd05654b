import { engine, inEngine } from '#packages/engine'
import { inbox } from '../core/inbox/engine/bound.ts'
import { fetchNew } from '../core/inbox/engine/looks/fetch-new.ts'
import { oneLook } from '../core/inbox/engine/looks/one-look.ts'
import { readThrough } from '../core/inbox/engine/sources/source.ts'
import { messagesBefore } from '../core/inbox/engine/stories/story.ts'
import type { ReaderItem } from '../core/inbox/engine/types.ts'

/*
 * What the Inbox’s length adds to what people wait for. A look’s floor is writing and reading the
 * same messages as JSON. A conversation of 10 messages is the floor for one of 5,000: both should
 * take the same.
 */

const TIMES = 30

const e = engine({ memory: true, quiet: true, env: {} })
await inEngine(e, async () => {
  const look = await looked(1_000)
  const floor = await median(() => JSON.parse(JSON.stringify(messages(1_000, 'floor'))))
  tell('a look that keeps 1,000 messages', look, floor, 'their JSON')

  await looked(5_000, 'long')
  await looked(10, 'short')
  const [long, short] = [await opened('long'), await opened('short')]
  tell('the conversation before the last of 5,000 messages', long, short, 'of 10')
})
e.close()

/** One look at so many new messages, all of one conversation where that is named. */
async function looked(count: number, thread?: string) {
  let look = 0
  readThrough({
    connected: () => ['slack'],
    accounts: () => [],
    items: async () => messages(count, `${thread}-${look++}`, thread),
    send: async () => {},
  })
  return median(() => oneLook(fetchNew), thread ? 1 : TIMES)
}

async function opened(thread: string) {
  const [item] = inbox().items.find('thread = ?', [thread], 'rowid desc', 1)
  if (!item) throw new Error(`${thread} has no messages`)
  return median(() => messagesBefore(item, 12))
}

function messages(count: number, name: string, thread?: string): ReaderItem[] {
  return Array.from({ length: count }, (_, n) => ({
    id: `${name}-${n}`,
    thread: thread ?? `${name}-${n >> 2}`,
    from: { id: `U${n % 100}`, name: `Person ${n % 100}`, handle: `@person${n % 100}` },
    text: 'Some words that somebody wrote in a channel. '.repeat(5),
    at: Date.now() - (count - n) * 1_000,
    link: `https://slack.test/${n}`,
    place: `#channel-${n % 30}`,
  }))
}

async function median(work: () => unknown, times = TIMES) {
  const taken: number[] = []
  for (let n = 0; n < times; n++) {
    const from = performance.now()
    await work()
    taken.push(performance.now() - from)
  }
  return taken.sort((a, b) => a - b)[times >> 1] ?? Number.NaN
}

function tell(what: string, ms: number, floor: number, of: string) {
  const times = (ms / floor).toFixed(1)
  console.log(`${what}: ${ms.toFixed(2)} ms, ${times} times ${of} (${floor.toFixed(2)} ms)`)
}
