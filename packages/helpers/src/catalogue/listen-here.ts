import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

type Answer = (request: IncomingMessage, response: ServerResponse) => Promise<unknown> | unknown

/**
 * Answers requests from this computer alone, at a free port, until it is closed; that ends what is
 * under way too. Other programs here may ask as well, so an answer looks for a key first.
 */
export async function listenHere(
  answer: Answer,
): Promise<{ url: string; close: () => Promise<void> }> {
  const server = createServer((request, response) => {
    const answered = async () => answer(request, response)
    answered().catch(() => {
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  // A connection that can’t be taken is the caller’s to try again; unheard it would end the engine.
  server.on('error', () => {})

  const { port } = server.address() as AddressInfo
  return {
    url: `http://127.0.0.1:${port}`,
    async close() {
      const closed = once(server, 'close')
      server.close()
      server.closeAllConnections()
      await closed
    },
  }
}
