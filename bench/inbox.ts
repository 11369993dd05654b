import { engine, inEngine } from '#packages/engine'
import { inbox } from '../core/inbox/engine/bound.ts'
import { fetchNew } from '../core/inbox/engine/looks/fetch-new.ts'
import { oneLook } from '../core/inbox/engine/looks/one-look.ts'
import { newList } from '../core/inbox/engine/organize/new-list.ts'
import { itemViewed } from '../core/inbox/engine/origins/item-viewed.ts'
import { readThrough } from '../core/inbox/engine/sources/source.ts'
import type { ReaderItem } from '../core/inbox/engine/types.ts'
import { itemView } from '../core/inbox/engine/views/item-view.ts'

/*
 * What the Inbox’s length adds to what people wait for. New is a list of 50 rows, however many
 * messages wait: its floor is the same list over 200. A look’s floor is writing and reading the same
 * messages as JSON. An item shows in a conversation of 5,000 messages as fast as in one of 10;
 * as its service shows it, with up to 500 of them.
 */

const TIMES = 30

const e = engine({ memory: true, quiet: true, env: {} })
await inEngine(e, async () => {
  await looked(200, { times: 1 })
  const few = await median(changedList)
  await looked(19_800, { times: 1 })
  tell('New over 20,000 messages', await median(changedList), few, 'over 200')

  const look = await looked(1_000)
  const floor = await median(() => JSON.parse(JSON.stringify(messages(1_000, 'floor'))))
  tell('a look that keeps 1,000 messages', look, floor, 'their JSON')

  const long = await lastOf(5_000)
  const short = await lastOf(10)
  const item = await median(() => itemView(long))
  tell('an item of 5,000 messages', item, await median(() => itemView(short)), 'one of 10')
  const lastShort = await lastOf(500)
  const view = await median(() => itemViewed(long))
  tell('its service’s view of it', view, await median(() => itemViewed(lastShort)), 'one of 500')
})
e.close()

/** New as it is read after a change: without one, an answer is given again. */
function changedList() {
  const { items } = inbox()
  for (const item of items.find('1=1', [], 'rowid', 1)) items.put(item)
  return newList()
}

/** Looks at so many new messages each time, all of one conversation where that is named. */
async function looked(
  count: number,
  { thread, times = TIMES }: { thread?: string; times?: number } = {},
) {
  let look = 0
  readThrough({
    connected: () => ['slack'],
    accounts: () => [],
    items: async () => messages(count, `${thread}-${count}-${look++}`, thread),
    send: async () => {},
  })
  return median(() => oneLook(fetchNew), times)
}

/** The newest message of a conversation of so many. */
async function lastOf(count: number) {
  const thread = `of ${count}`
  await looked(count, { thread, times: 1 })
  const [item] = inbox().items.find('thread = ?', [thread], 'rowid desc', 1)
  if (!item) throw new Error(`${thread} has no messages`)
  return item.id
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
