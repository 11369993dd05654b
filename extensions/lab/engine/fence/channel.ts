import type { Duplex } from 'node:stream'
import { isRecord, parseJson } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import type { LaunchOptions, RunReply } from '../types/bench.ts'
import { hearInTurns, hearLines } from './lines.ts'

/** Letters of a message. The module `lab` says so itself before it sends a longer one. */
const MOST_LETTERS = 16_000_000

/** Calls without an answer, after which no more is heard until one has it. */
const MOST_CALLS = 1000
/** The same for their letters together. */
const MOST_WAITING = 64_000_000

/**
 * The engine’s end of a program’s file descriptor 3. Whatever the program writes there is somebody
 * else’s, and neither what it asks nor what it doesn’t read may pile up here.
 */
export function hearChannel(
  pipe: Duplex,
  { onEvent, onLine }: Pick<LaunchOptions, 'onEvent' | 'onLine'>,
) {
  let calls = 0
  let letters = 0
  const isFull = () => calls >= MOST_CALLS || letters >= MOST_WAITING
  function goOn() {
    if (!isFull() && !pipe.writableNeedDrain) pipe.resume()
  }
  function reply(answer: RunReply, length: number) {
    calls--
    letters -= length
    if (pipe.writable && !pipe.write(`${JSON.stringify(answer)}\n`)) pipe.pause()
    goOn()
  }
  pipe.on('drain', goOn)
  pipe.on('error', () => {})
  hearInTurns(pipe, goOn)
  hearLines(pipe, MOST_LETTERS, (line, isCut) => {
    if (isCut) {
      onLine('Lab doesn’t hear this program any more: a message was too long.', true)
      pipe.destroy()
      return
    }
    if (!line.trim()) return
    const message = isLight(line) ? parseJson(line) : undefined
    if (!isRecord(message)) {
      onLine(line, true)
      return
    }
    const { length } = line
    if (message.t === 'call') {
      calls++
      letters += length
    }
    if (isFull()) pipe.pause()
    onEvent(message, (answer) => reply(answer, length))
  })
}
