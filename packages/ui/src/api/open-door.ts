import { bridge } from '../shell/bridge.ts'
import { batchReader } from './batch-reader.ts'
import { doorState } from './door-state.ts'
import { tell } from './events.ts'
import { door, findDoor } from './find-door.ts'
import { pageRest } from './page-rest.ts'

/** An engine that takes longer counts as gone. */
const ANSWER_MS = 5_000
/** The door says something every 15 s. */
const QUIET_MS = 40_000
const AGAIN_MS = 1_000
/** A stream that ended is opened again at once, though not in a circle. */
const REOPEN_MS = 100

/** The stream of events, by which the page knows that the engine is there. */
const stream = { end: () => {}, openedBefore: false }

/** `nowhere`: the engine is still being started. `nobody`: it should be there, and isn’t. */
type End = 'ended' | 'refused' | 'nobody' | 'nowhere'

/** Opens the door, and listens behind it as long as the page is there. */
export async function openDoor() {
  const rest = pageRest(() => stream.end())
  bridge.onEngineMoved?.(() => stream.end())
  for (;;) {
    const end = await listen()
    if (end === 'refused') {
      doorState.set('closed')
      await doorState.until('opening')
      continue
    }
    if (!rest.resting()) {
      const starting = end === 'nowhere' && !stream.openedBefore
      doorState.set(end === 'ended' || starting ? 'opening' : 'silent')
      await pause(end === 'ended' ? REOPEN_MS : AGAIN_MS)
    }
    // Requests of a page that rests go on: it only stops listening.
    if (rest.resting()) {
      await rest.over()
      if (doorState.now() === 'open') doorState.set('opening')
    }
  }
}

/** Over at once when the engine says that it is there. */
async function pause(ms: number) {
  const { promise, resolve } = Promise.withResolvers<void>()
  stream.end = resolve
  const timer = setTimeout(resolve, ms)
  await promise
  clearTimeout(timer)
}

/** Looks anew whether the engine is there: a request found nobody. */
export function checkDoor() {
  if (doorState.now() !== 'open') return
  doorState.set('opening')
  stream.end()
}

/** Tells what changes for as long as the engine says it. */
async function listen(): Promise<End> {
  const ended = new AbortController()
  const { signal } = ended
  stream.end = () => ended.abort()
  let patience = setTimeout(stream.end, ANSWER_MS)
  let opened = false
  try {
    if (!(await findDoor(signal))) return 'nowhere'
    const headers = { authorization: `Bearer ${door.token}` }
    const response = await fetch(`${door.url}/events`, { headers, signal })
    if (response.status === 401) return 'refused'
    if (!response.ok || !response.body) return 'nobody'

    opened = true
    if (stream.openedBefore) tell()
    stream.openedBefore = true
    doorState.set('open')

    const read = batchReader()
    const decoder = new TextDecoder()
    const reader = response.body.getReader()
    for (;;) {
      clearTimeout(patience)
      patience = setTimeout(stream.end, QUIET_MS)
      const { done, value } = await reader.read()
      if (done) return 'ended'
      for (const { events } of read(decoder.decode(value, { stream: true }))) tell(events)
    }
  } catch {
    return opened ? 'ended' : 'nobody'
  } finally {
    clearTimeout(patience)
  }
}
