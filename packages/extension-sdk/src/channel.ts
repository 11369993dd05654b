import { Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises'
import { isLight } from './light-json.ts'

/** Where a child finds its end of the pipe to the engine. */
const FILE = 3

/** A message that took longer to hear, in ms, is followed by a rest of so many times as long. */
const LONG = 5
const REST = 4

export interface Channel {
  /** Throws for what can’t be sent; `sent` is told once it has left, or never will. */
  send(message: unknown, sent?: () => void): void
  /** Bytes that the other end hasn’t read. */
  unread(): number
  /** Whether messages that have come are still to be heard. */
  behind(): boolean
  /** False once either end has closed. */
  open(): boolean
  close(): void
}

/** The most letters of one message, each way. */
export interface ChannelLimits {
  /**
   * Set where somebody else’s code is at the other end. It is then heard no faster than it reads
   * what it is told, and everything else in this process has most of the time.
   */
  heard?: number
  /** `send` throws for more. */
  sent?: number
}

/**
 * Messages over a pipe, each a line of JSON. The first that is none, or too much, is heard as
 * undefined and closes the pipe; a hearer closes it for what else keeps to no protocol.
 *
 * Not the channel that Node.js has between processes: a child can end its parent by it, with a
 * line that is no JSON, and an extension’s code can write to the pipe whatever it likes.
 */
export function channel(
  pipe: Duplex,
  hear: (message: unknown) => void,
  { heard, sent = Infinity }: ChannelLimits = {},
): Channel {
  let resting = false
  pipe.setEncoding('utf8').on('error', () => {})
  void hearAll()

  async function hearAll() {
    for await (const line of linesFrom(pipe, heard)) {
      const started = performance.now()
      const message = heard === undefined || isLight(line) ? messageIn(line) : undefined
      hear(message)
      if (message === undefined || pipe.destroyed) break
      if (heard === undefined) continue
      resting = true
      const took = performance.now() - started
      await (took > LONG ? wait(took * REST) : nextTurn())
      await drained(pipe)
      resting = false
    }
    pipe.destroy()
  }

  return {
    send(message, left) {
      const line = JSON.stringify(message)
      if (line.length > sent) {
        throw new Error(`A message of ${line.length} letters is too long: ${sent} are the most.`)
      }
      pipe.write(`${line}\n`, left)
    },
    unread: () => pipe.writableLength,
    behind: () => resting || (!pipe.destroyed && pipe.readableLength > 0),
    open: () => pipe.writable,
    close: () => void pipe.destroy(),
  }
}

/** A child’s own end; undefined in a process that no engine started. */
export function pipeToEngine(): Duplex | undefined {
  try {
    return new Socket({ fd: FILE })
  } catch {
    return undefined
  }
}

/** In place of a line that gets longer than `most`, the last one is empty. */
async function* linesFrom(pipe: Duplex, most = Infinity): AsyncGenerator<string> {
  let pieces: string[] = []
  let letters = 0
  try {
    for await (const text of pipe as AsyncIterable<string>) {
      for (const [at, piece] of text.split('\n').entries()) {
        if (at > 0) {
          yield pieces.join('')
          pieces = []
          letters = 0
        }
        pieces.push(piece)
        letters += piece.length
        if (letters <= most) continue
        yield ''
        return
      }
    }
  } catch {
    // The other end is gone, which its close tells as well.
  }
}

function messageIn(line: string): unknown {
  try {
    return JSON.parse(line)
  } catch {
    return undefined
  }
}

/** Answers that the other end doesn’t read would fill this process’s memory. */
async function drained(pipe: Duplex) {
  if (!pipe.writableNeedDrain) return
  await new Promise<void>((resolve) => {
    const goOn = () => {
      pipe.off('drain', goOn).off('close', goOn)
      resolve()
    }
    pipe.on('drain', goOn).on('close', goOn)
  })
}
