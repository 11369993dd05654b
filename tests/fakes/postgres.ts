import { once } from 'node:events'
import { createServer, type Socket } from 'node:net'
import type { TestContext } from 'node:test'

/** A message of PostgreSQL’s protocol: its letter, its length, its parts. */
function message(letter: string, ...parts: (string | Buffer)[]) {
  const body = Buffer.concat(parts.map((part) => Buffer.from(part as string)))
  const length = Buffer.alloc(4)
  length.writeInt32BE(body.length + 4)
  return Buffer.concat([Buffer.from(letter), length, body])
}

const short = (n: number) => Buffer.from([n >> 8, n & 255])
const NONE = Buffer.alloc(4)
const READY = message('Z', 'I')
/** What describes a column of text, of no table. */
const TEXT = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 0, 25, 255, 255, 255, 255, 255, 255, 0, 0])

/**
 * A database on the loopback address, until the test ends. Every query answers one row with one
 * column, `name`, which holds the query itself; a query for "nope" fails.
 *
 *     const { link, connections } = await postgresServer(t)
 */
export async function postgresServer(t: TestContext) {
  const connections: { settings: string[]; socket: Socket }[] = []
  const server = createServer((socket) => {
    socket.once('data', (start) => {
      connections.push({ settings: start.subarray(8).toString().split('\0'), socket })
      socket.write(Buffer.concat([message('R', NONE), READY]))
      socket.on('data', (asked) => {
        if (asked[0] !== 'Q'.charCodeAt(0)) return
        const query = asked.subarray(5, -1)
        const length = Buffer.alloc(4)
        length.writeInt32BE(query.length)
        const answer = query.includes('nope')
          ? [message('E', 'SERROR\0C42703\0Mcolumn "nope" does not exist\0\0')]
          : [
              message('T', short(1), 'name\0', TEXT),
              message('D', short(1), length, query),
              message('C', 'SELECT 1\0'),
            ]
        socket.write(Buffer.concat([...answer, READY]))
      })
    })
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  t.after(() => server.close())
  const address = server.address()
  const port = typeof address === 'object' ? address?.port : undefined
  return { link: `postgres://ada:secret@127.0.0.1:${port}/shop`, connections }
}
