import {
  firstLink,
  makeDeviceKey,
  makeMessage,
  signLink,
} from '#packages/contracts/tessary-crypto.ts'
import { engine, inEngine } from '#packages/engine'
import { AREAS } from '../core/tessary/engine/areas.ts'
import { messageIn } from '../core/tessary/engine/chats/coming/message-in.ts'
import { landChat } from '../core/tessary/engine/chats/kept/land.ts'
import { saveChats } from '../core/tessary/engine/chats/kept/save-chat.ts'
import { ensureDevice } from '../core/tessary/engine/device/key.ts'
import { writePerson } from '../core/tessary/engine/device/records.ts'
import { writeFriends } from '../core/tessary/engine/friends/records.ts'
import { joinAreas } from '../core/tessary/engine/join-areas.ts'
import { tessary } from '../core/tessary/engine/tessary.ts'

/*
 * What years of chats cost. The window reads the whole view at each change, so it must cost the same
 * over 50,000 messages as over 1,000; and a friend’s words must not hold up the engine.
 */

const TIMES = 30
const FRIENDS = 100

const [few, many] = [await chats(1_000), await chats(50_000)]
tell('the view after a message, with 50,000 of them', many.view, few.view, 'with 1,000')
tell('taking a message', many.taken, few.taken, 'with 1,000')
tell('writing the chat', many.written, few.written, 'with 1,000')

/** A home with a hundred friends, one of whom wrote that many messages. */
async function chats(count: number) {
  const e = engine({ memory: true, quiet: true, env: {} })
  const n = inEngine(e, tessary)
  n.on = joinAreas(n, AREAS)
  await ensureDevice(n)
  writePerson(n, { handle: 'ada', made: 1 })
  const people = Array.from({ length: FRIENDS }, (_, at) => {
    const { secret, public: device } = makeDeviceKey()
    const handle = `friend${at}`
    const head = signLink(secret, firstLink({ handle, device, at: 1 }))
    return { secret, device, handle, head }
  })
  writeFriends(
    n,
    people.map(({ handle, head, device }, plot) => {
      return { handle, root: device.id, head, how: 'made', since: 1, state: 'pinned', plot }
    }),
  )

  const [bob] = people
  if (!bob) throw new Error('nobody is there')
  const { device, handle, secret } = bob
  const write = (at: number) =>
    makeMessage(secret, { from: handle, device: device.id, to: 'ada', at, words: `Line ${at}` })
  const [sample] = [write(0)]
  landChat(
    n,
    handle,
    Array.from({ length: count }, (_, at) => {
      return { rec: { ...sample, id: `${at}`, at }, got: at }
    }),
  )

  let at = count
  const measured = {
    taken: median(() => {
      const record = write(at++)
      const from = performance.now()
      messageIn(n, { device, own: false, friend: handle }, {} as never, { record })
      return performance.now() - from
    }),
    view: median(() => {
      messageIn(n, { device, own: false, friend: handle }, {} as never, { record: write(at++) })
      const from = performance.now()
      n.on.view()
      return performance.now() - from
    }),
    written: median(() => {
      messageIn(n, { device, own: false, friend: handle }, {} as never, { record: write(at++) })
      const from = performance.now()
      saveChats(n)
      return performance.now() - from
    }),
  }
  e.close()
  return measured
}

function median(work: () => number) {
  const times = Array.from({ length: TIMES }, work)
  return times.sort((a, b) => a - b)[TIMES >> 1] ?? Number.NaN
}

function tell(what: string, ms: number, floor: number, of: string) {
  const times = (ms / floor).toFixed(1)
  console.log(`${what}: ${ms.toFixed(2)} ms, ${times} times ${of} (${floor.toFixed(2)} ms)`)
}
