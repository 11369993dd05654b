import type { Readable, Writable } from 'node:stream'
import { parseJson } from '#packages/contracts'
import type { ChromeConnection } from '../types/chrome.ts'

interface Waiting {
  settle(value: unknown): void
  refuse(error: Error): void
}

interface Heard {
  id?: number
  result?: unknown
  error?: { message: string }
  method?: string
  params?: unknown
  sessionId?: string
}

/**
 * Speaks the DevTools protocol with a Chrome over the two pipes of its file descriptors 3 and 4:
 * JSON texts in UTF-8, each followed by one NUL byte. `nextId` numbers the commands.
 *
 * A command waits for its answer however long it takes; `close` fails those that still wait.
 */
export function chromeConnection(
  commands: Writable,
  answers: Readable,
  nextId = counter(),
): ChromeConnection {
  const pending = new Map<number, Waiting>()
  const waiters = new Set<Waiting & { method: string; session?: string }>()
  const listeners = new Set<{
    method: string
    session?: string
    listener(params: unknown): void
  }>()
  let open = true

  /** The message under way, as its chunks came: a picture is long, and is searched only once. */
  const chunks: string[] = []
  answers.setEncoding('utf8').on('data', (text: string) => {
    const [end = '', ...begun] = text.split('\0')
    chunks.push(end)
    for (const chunk of begun) {
      hear(chunks.splice(0).join(''))
      chunks.push(chunk)
    }
  })
  // A Chrome that ends breaks its pipes; its exit tells the owner, who then closes this.
  for (const pipe of [commands, answers]) pipe.on('error', () => {})

  function hear(text: string) {
    const { id, result, error, method, params, sessionId } = heardIn(text)
    const command = id === undefined ? undefined : pending.get(id)
    if (id !== undefined && command) {
      pending.delete(id)
      if (error) command.refuse(new Error(`Chrome: ${error.message}`))
      else command.settle(result)
    }
    if (method === undefined) return
    for (const waiter of waiters) {
      if (waiter.method === method && waiter.session === sessionId) waiter.settle(params)
    }
    for (const { listener, ...heard } of [...listeners]) {
      if (heard.method === method && heard.session === sessionId) listener(params)
    }
  }

  return {
    send: <Result>(method: string, params: object = {}, session?: string) =>
      waitFor<Result>((waiting) => {
        if (!open) return waiting.refuse(new Error('Chrome is not running'))
        const id = nextId()
        pending.set(id, waiting)
        commands.write(`${JSON.stringify({ id, method, params, sessionId: session })}\0`)
      }),

    once: <Params>(method: string, ms: number, session?: string) =>
      waitFor<Params>(({ settle, refuse }) => {
        const late = setTimeout(
          () => waiter.refuse(new Error(`Chrome: no ${method} in ${ms} ms`)),
          ms,
        ).unref()
        const done = () => {
          clearTimeout(late)
          waiters.delete(waiter)
        }
        const waiter = {
          method,
          session,
          settle(params: unknown) {
            done()
            settle(params)
          },
          refuse(error: Error) {
            done()
            refuse(error)
          },
        }
        waiters.add(waiter)
      }),

    on<Params>(method: string, listener: (params: Params) => void, session?: string) {
      const entry = { method, session, listener: listener as (params: unknown) => void }
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },

    close() {
      open = false
      const closed = new Error('Chrome closed')
      for (const waiting of [...pending.values(), ...waiters]) waiting.refuse(closed)
      pending.clear()
    },
  }
}

export function counter() {
  let last = 0
  return () => ++last
}

/** What isn’t JSON says nothing; Chrome sends no such message. */
function heardIn(text: string): Heard {
  return parseJson(text) ?? {}
}

/**
 * A page that has ended no longer listens to what it had under way, so a failure that nobody
 * waits for any more is none.
 */
function waitFor<Value>(begin: (waiting: Waiting) => void): Promise<Value> {
  const { promise, resolve, reject } = Promise.withResolvers<Value>()
  promise.catch(() => {})
  begin({ settle: (value) => resolve(value as Value), refuse: reject })
  return promise
}
