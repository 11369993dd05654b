import { once } from 'node:events'
import { createServer } from 'node:net'

const LOOPBACK = '127.0.0.1'
/** So many in a row that belong to a machine that is stopped now would be no chance. */
const MOST_TRIES = 50

/** A port of the loopback address that nobody listens at, and that isn’t among `doors`. */
export async function freePort(doors: readonly string[]): Promise<number> {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const server = createServer().listen(0, LOOPBACK)
    await once(server, 'listening')
    const address = server.address()
    server.close()
    await once(server, 'close')
    const port = typeof address === 'object' && address ? address.port : 0
    if (port && !doors.includes(`http://${LOOPBACK}:${port}`)) return port
  }
  throw new Error('no port of the loopback address is free')
}
