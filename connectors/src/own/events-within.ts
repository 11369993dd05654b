import { withBody } from '#packages/os'
import type { FetchLike } from '#packages/store'

/** In bytes, of one event. */
const MOST = 50_000_000

const LF = 10
const CR = 13

/**
 * A fetch for streams of events, which may go on for ever while no event does: one that would fill
 * the engine’s memory breaks the stream off, and `brokeOff` hears of it.
 */
export function eventsWithin(fetch: FetchLike, brokeOff: (error: Error) => void): FetchLike {
  return async (link, init) => {
    const response = await fetch(link, init)
    // Whatever the server calls its answer: the client reads some without looking at the type.
    if (!response.ok || !response.body) return response
    return withBody(response, response.body.pipeThrough(limit(brokeOff)))
  }
}

/** Counts the bytes since the last empty line, which ends an event. */
function limit(brokeOff: (error: Error) => void) {
  let bytes = 0
  let before = 0
  return new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, out) {
      for (const byte of piece) {
        bytes = isEmptyLine(before, byte) ? 0 : bytes + 1
        before = byte
      }
      if (bytes > MOST) {
        const error = new Error(`a message is longer than ${MOST / 1e6} million bytes`)
        brokeOff(error)
        throw error
      }
      out.enqueue(piece)
    },
  })
}

/** Lines end with either or both. */
function isEmptyLine(before: number, byte: number) {
  return (byte === LF && before === LF) || (byte === CR && (before === LF || before === CR))
}
