import { fewAtOnce, TessaryError } from '#packages/contracts'
import { doorOpen, source } from '../../api/door.ts'
import { brokenOff, notAnswering } from '../../api/door-failures.ts'
import { checkDoor } from '../../api/open-door.ts'
import type { ScreenCard } from '../../api/screen.ts'

/** Three may wait for the person: the engine lets no more of them ask. */
const MOST_CALLS = 6

type Answer = { n: number; card: ScreenCard; problem?: { line: string; fix?: string } }

/**
 * What a screen of this extension calls, on a socket of its own: a call that waits for the person
 * keeps nobody else’s from the engine, and leaves the window its connections.
 */
export function callLine(extension: string) {
  const calling = fewAtOnce(MOST_CALLS)
  const waiting = new Map<number, PromiseWithResolvers<ScreenCard>>()
  let line: Promise<WebSocket> | undefined
  let last = 0

  async function connect(): Promise<WebSocket> {
    await doorOpen()
    const address = source(`/screen-calls/${extension}`) ?? ''
    const socket = new WebSocket(address.replace(/^http/, 'ws'))
    const opened = Promise.withResolvers<void>()
    socket.onopen = () => opened.resolve()
    socket.onclose = () => opened.reject(notAnswering())
    await opened.promise

    socket.onmessage = ({ data }) => settle(JSON.parse(data))
    socket.onclose = () => {
      line = undefined
      for (const call of waiting.values()) call.reject(brokenOff())
      waiting.clear()
    }
    return socket
  }

  async function open() {
    try {
      return await connect().catch(() => {
        // Nothing was asked yet: so it is tried again once the engine is back.
        checkDoor()
        return connect()
      })
    } catch (error) {
      line = undefined
      throw error
    }
  }

  function settle({ n, card, problem }: Answer) {
    const call = waiting.get(n)
    waiting.delete(n)
    if (problem) call?.reject(new TessaryError(problem.line, { fix: problem.fix }))
    else call?.resolve(card)
  }

  return {
    call: (name: string, input: Record<string, unknown>) =>
      calling(async () => {
        line ??= open()
        const socket = await line
        const card = Promise.withResolvers<ScreenCard>()
        last++
        waiting.set(last, card)
        socket.send(JSON.stringify({ n: last, name, input }))
        return card.promise
      }),
    close() {
      line?.then(
        (socket) => socket.close(),
        () => {},
      )
    },
  }
}
