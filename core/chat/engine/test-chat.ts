import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { z } from 'zod'
import type { ModelReply, ModelRequest } from '#packages/agent'
import { type Caller, defineFunction, type Effect, type FunctionResult } from '#packages/contracts'
import { engine, inEngine, load, mount, ownCall, server } from '#packages/engine'
import { bound } from './bound.ts'
import type { ChatProviders } from './models/providers.ts'
import { start } from './start.ts'

export const MODEL = '@box/tiny'

type Answer = Partial<ModelReply> | Promise<Partial<ModelReply>>

/**
 * The chat app in an engine in memory. Its model answers as the test scripts it; what a script
 * leaves open is answered with "OK.".
 */
export async function startedChat(t: TestContext, more: Partial<ChatProviders> = {}) {
  const e = engine({ memory: true, quiet: true, env: {} })
  t.after(() => e.close())
  const asked: ModelRequest[] = []
  const script: ((request: ModelRequest) => Answer)[] = []
  const providers: ChatProviders = {
    async chat(request) {
      asked.push(request)
      const answer = await script.shift()?.(request)
      const tokens = { in: 10, out: 5 }
      return { text: 'OK.', calls: [], cost: null, tokens, model: MODEL, ...answer }
    },
    summarise: async () => ({ text: '', cost: null }),
    chatModels: async () => ({ models: [], groups: [], mostUsed: [], pick: { model: MODEL } }),
    contextOf: () => undefined,
    sees: () => true,
    modelOf: () => ({ name: 'Tiny', logo: 'generic', provider: 'Box' }),
    balance: async () => 5,
    connected: () => [],
    judge: undefined,
    small: undefined,
    ...more,
  }
  const apps = await load([join(import.meta.dirname, '..')])
  mount(e, apps)
  const door = server(e, { token: 'a token', apps })
  await inEngine(e, async () => {
    Object.assign(bound().providers, providers)
    await start(bound())
  })
  const { loop } = inEngine(e, bound)

  /** Until nothing runs in the chat any more. */
  async function rest(chat: string) {
    while (loop.isRunning(chat)) await new Promise(setImmediate)
    return loop.chats.get(chat)
  }

  return {
    e,
    loop,
    asked,
    rest,
    /** Asks a route, as the window does unless another caller is given. */
    async ask(route: string, body?: object, caller: Caller = { origin: 'button', user: true }) {
      const [method, path = ''] = route.split(' ')
      const answer = await door.request(
        path,
        { method, ...(body ? { body: JSON.stringify(body) } : {}) },
        ownCall(caller),
      )
      return { status: answer.status, body: await answer.json() }
    },
    /** How the model answers next. */
    script: (...answers: typeof script) => void script.push(...answers),
    /** Starts a chat and waits for its first answer. */
    async chat(words = 'hello') {
      const { id } = loop.start(words, { pick: { model: MODEL } })
      await rest(id)
      const chat = loop.chats.get(id)
      if (!chat) throw new Error('the chat is gone')
      return chat
    },
    /** Registers a function that the model, or a press, can call. */
    add(
      name: string,
      run: () => Promise<FunctionResult> | FunctionResult,
      effect: Effect = 'makes',
    ) {
      e.add(
        defineFunction({
          name,
          tier: 'action',
          says: name,
          input: z.object({}),
          effect: [effect],
          story: { doing: () => `Doing ${name}`, done: () => `Did ${name}` },
          run,
        }),
      )
    },
  }
}

/** The model’s call of a function. */
export const calling = (name: string) => ({
  text: '',
  calls: [{ id: `call-${name}`, name: 'call', args: { name, args: {} } }],
})
