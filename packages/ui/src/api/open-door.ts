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
    // Requests of a page that rests go on: it only stops listening.
    if (rest.resting()) {
      await rest.over()
      if (doorState.now() === 'open') doorState.set('opening')
      continue
    }
    doorState.set(end === 'ended' ? 'opening' : 'silent')
    await new Promise((over) => setTimeout(over, end === 'ended' ? REOPEN_MS : AGAIN_MS))
  }
}

/** Looks anew whether the engine is there: a request found nobody. */
export function checkDoor() {
  if (doorState.now() !== 'open') return
  doorState.set('opening')
  stream.end()
}

/** Tells what changes for as long as the engine says it. */
async function listen(): Promise<'ended' | 'refused' | 'nobody'> {
  const ended = new AbortController()
  const { signal } = ended
  stream.end = () => ended.abort()
  let patience = setTimeout(stream.end, ANSWER_MS)
  let opened = false
  try {
    if (!(await findDoor(signal))) return 'nobody'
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
