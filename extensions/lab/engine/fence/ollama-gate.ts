import { once } from 'node:events'
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { pipeline } from 'node:stream'
import { OLLAMA } from '#packages/models'

/** Ollama’s own calls, and those that it has in OpenAI’s manner. */
const ASKS = [
  '/api/chat',
  '/api/generate',
  '/api/embed',
  '/api/embeddings',
  '/v1/chat/completions',
  '/v1/completions',
  '/v1/embeddings',
]

const LISTS = ['/api/tags', '/api/ps', '/v1/models']

/** With `host` and `origin` Ollama itself keeps pages of a browser out. */
const HEADERS = ['host', 'origin', 'content-type', 'accept']

/**
 * A run’s way to Ollama, where it may ask the models that are there. All else stays shut: to pull or push
 * a model, Ollama calls any host that it is told, and what the run has read could leave with it.
 */
export async function ollamaGate(to = OLLAMA) {
  // A model may think for longer than requests usually take.
  const server = createServer({ requestTimeout: 0 }, (ask, answer) => pass(to, ask, answer))
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  return {
    port,
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

function pass(to: string, ask: IncomingMessage, answer: ServerResponse) {
  const { method, url = '', headers } = ask
  const isAsk = method === 'POST' && ASKS.includes(url)
  if (!isAsk && !(method === 'GET' && LISTS.includes(url))) {
    refuse(answer, 403, `A run may only ask Ollama’s models and list them, not ${method} ${url}.`)
    return
  }
  const sent = request(to + url, {
    method,
    agent: false,
    headers: Object.fromEntries(HEADERS.map((name) => [name, headers[name] ?? []])),
  })
  sent.on('response', (back) => {
    answer.writeHead(back.statusCode ?? 502, {
      'content-type': back.headers['content-type'] ?? 'application/json',
    })
    pipeline(back, answer, () => {})
  })
  sent.on('error', () => refuse(answer, 502, 'Ollama doesn’t answer on this computer.'))
  // Nobody waits any more, so the model needn’t go on.
  answer.once('close', () => sent.destroy())
  // Node sends the body of a GET as it is: it could pass for a request of its own.
  if (isAsk) ask.pipe(sent)
  else sent.end()
}

function refuse(answer: ServerResponse, status: number, error: string) {
  if (answer.headersSent) {
    answer.destroy()
    return
  }
  answer.writeHead(status, { 'content-type': 'application/json', connection: 'close' })
  answer.end(JSON.stringify({ error }))
}
