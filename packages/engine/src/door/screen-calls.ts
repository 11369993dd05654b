import { isRecord, parseJson, present, problemOf } from '#packages/contracts'
import { callForScreen } from '../installed/call-for-screen.ts'
import type { SocketEvents } from '../types/door.ts'
import type { Engine } from '../types/engine.ts'

/**
 * Answers the calls of an extension’s screen on one socket. Each may wait for the person as long as
 * they like, and a browser has only six connections for all other requests. To `{ n, name, input }`
 * the answer is `{ n, card }` or `{ n, problem }`.
 */
export function screenCalls(e: Engine, extension: string | undefined): SocketEvents {
  async function answerTo({ name, input }: Record<string, unknown>) {
    try {
      return { card: await callForScreen(e, extension, String(name), input ?? {}) }
    } catch (thrown) {
      const { line, fix } = problemOf(thrown)
      return { problem: present({ line, fix }) }
    }
  }
  return {
    async onMessage({ data }, socket) {
      const question = parseJson(String(data))
      if (!isRecord(question)) return
      socket.send(JSON.stringify({ n: question.n, ...(await answerTo(question)) }))
    },
  }
}
