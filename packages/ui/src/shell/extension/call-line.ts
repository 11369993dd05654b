import { badInput, fewAtOnce, TessaryError } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import { MOST_LETTERS } from '#packages/extension-sdk/src/types.ts'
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
  let closed = false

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
    call: (name: string, input: unknown) =>
      calling(async () => {
        // Those that waited their turn would open another line, which nobody closes.
        if (closed) throw brokenOff()
        last++
        const n = last
        const question = JSON.stringify({ n, name, input })
        // As much as its child may send: the engine does nothing else while it reads this.
        if (question.length > MOST_LETTERS || !isLight(question)) {
          throw badInput(`That is too much for one call of ${name}.`, { fix: 'Give it in parts.' })
        }
        line ??= open()
        const socket = await line
        const card = Promise.withResolvers<ScreenCard>()
        waiting.set(n, card)
        socket.send(question)
        return card.promise
      }),
    close() {
      closed = true
      line?.then(
        (socket) => socket.close(),
        () => {},
      )
    },
  }
}
