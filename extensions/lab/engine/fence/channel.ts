import type { Duplex } from 'node:stream'
import { isRecord, parseJson } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import type { LaunchOptions, RunReply } from '../types/bench.ts'
import { hearLines } from './lines.ts'

/** Letters of a message. The module `lab` says so itself before it sends a longer one. */
const MOST_LETTERS = 16_000_000

/**
 * The engine’s end of a program’s file descriptor 3. Whatever the program writes there is somebody
 * else’s, and what it doesn’t read must not pile up here.
 */
export function hearChannel(pipe: Duplex, { onEvent, onLine }: LaunchOptions) {
  function reply(answer: RunReply) {
    if (pipe.writable && !pipe.write(`${JSON.stringify(answer)}\n`)) pipe.pause()
  }
  pipe.on('drain', () => pipe.resume())
  pipe.on('error', () => {})
  hearLines(pipe, MOST_LETTERS, (line, isCut) => {
    if (isCut) {
      onLine('Lab doesn’t hear this program any more: a message was too long.', true)
      pipe.destroy()
      return
    }
    if (!line.trim()) return
    const message = isLight(line) ? parseJson(line) : undefined
    if (isRecord(message)) onEvent(message, reply)
    else onLine(line, true)
  })
}
