import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { isPlain } from '../normal/canonical.ts'
import { idsIn } from '../normal/ids.ts'
import type { Mask, ToolCall } from '../types/index.ts'
import { parsed, send } from './post.ts'
import type { RunNotes } from './run-notes.ts'
import { toolServerIn } from './tool-server.ts'

/**
 * A helper calls the engine’s tools by itself, which no seam sees. So it is given an address of ours,
 * from which each call is passed on and noted. Answers the arguments with that address.
 */
export async function relayTools(
  args: string[],
  notes: RunNotes,
  mask: Mask | undefined,
): Promise<string[]> {
  const engine = toolServerIn(args)
  if (!engine) return args
  const { origin } = engine

  async function relay(request: IncomingMessage, response: ServerResponse) {
    const ended = new AbortController()
    response.on('close', () => ended.abort())
    try {
      const words = await text(request)
      const body = mask?.swapWords(words) ?? words
      const call = callIn(body)
      const event = call && notes.add('tool', JSON.stringify(call))

      const { host: _host, 'content-length': _length, ...headers } = request.headers
      const { method = 'POST', url = '' } = request
      const answer = await send(origin + url, method, headers, body, ended.signal)
      const ids = idsIn(parsed(answer.body)).map(({ id }) => id)
      if (event && ids.length > 0) {
        event[2] = JSON.stringify({ ...call, ids })
        notes.changed()
      }

      const { 'content-length': _own, 'transfer-encoding': _encoding, ...more } = answer.headers
      response.writeHead(answer.status, more)
      response.end(mask?.unswapWords(answer.body) ?? answer.body)
    } catch {
      // The engine has closed its server, or the helper asks no more.
      response.destroy()
    }
  }

  const server = createServer((request, response) => void relay(request, response))
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  server.unref()
  const { port } = server.address() as AddressInfo
  return args.map((arg) => arg.replaceAll(`${origin}/`, `http://127.0.0.1:${port}/`))
}

/** The call that a request of the tools’ protocol makes. */
function callIn(body: string): ToolCall | undefined {
  const message = parsed(body)
  if (!isPlain(message) || message.method !== 'tools/call' || !isPlain(message.params)) {
    return undefined
  }
  const { name, arguments: input } = message.params
  return { name: String(name), arguments: isPlain(input) ? input : {} }
}
