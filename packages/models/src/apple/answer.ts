import type { ChildProcessByStdio } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import type { ChatBody } from '../providers/types.ts'

const SAID_NOTHING = 'Apple’s on-device model said nothing.'

/**
 * Hands a chat request to the program and gives what it prints as a service’s response: as it
 * comes when the request asks for a stream, else whole.
 */
export async function appleAnswer(
  program: ChildProcessByStdio<Writable, Readable, null>,
  body: ChatBody,
  signal?: AbortSignal,
): Promise<Response> {
  const stop = () => void program.kill('SIGTERM')
  if (signal?.aborted) stop()
  signal?.addEventListener('abort', stop, { once: true })
  const ended = new Promise<void>((resolve, reject) => {
    program.on('error', reject).on('close', () => resolve())
  }).finally(() => signal?.removeEventListener('abort', stop))

  // A program that ends before it has read everything is no failure of its own.
  program.stdin.on('error', () => {})
  program.stdin.end(JSON.stringify(body))

  if (body.stream) {
    const headers = { 'content-type': 'text/event-stream' }
    return new Response(asItComes(program.stdout, ended, stop), { headers })
  }
  let text = ''
  program.stdout.setEncoding('utf8').on('data', (piece: string) => {
    text += piece
  })
  await ended
  // What a stopped program leaves is no answer, and the reader must not take it for an error.
  if (!text.trim() && !signal?.aborted) text = JSON.stringify({ error: { message: SAID_NOTHING } })
  return new Response(text, { headers: { 'content-type': 'application/json' } })
}

function asItComes(output: Readable, ended: Promise<void>, stop: () => void) {
  let cancelled = false
  return new ReadableStream<Uint8Array>({
    start(stream) {
      output.on('data', (piece: Buffer) => {
        if (!cancelled) stream.enqueue(new Uint8Array(piece))
      })
      ended.then(
        () => cancelled || stream.close(),
        (error) => stream.error(error),
      )
    },
    cancel() {
      cancelled = true
      stop()
    },
  })
}
