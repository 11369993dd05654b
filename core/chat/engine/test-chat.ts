import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { type Engine, type Identity, inEngine, type LoadedConnector } from '#packages/engine'
import { MODEL, type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import type { HelperInfo, HelperState } from '#packages/models'
import { bound } from './bound.ts'

export { MODEL }

/** The chat app with its scripted model, and the roads that most tests of it take. */
export async function startedChat(t: TestContext, options?: TestAppOptions) {
  const app = await testApp(t, join(import.meta.dirname, '..'), options)
  const { loop } = inEngine(app.e, bound)

  /** Until nothing runs in the chat any more. */
  async function rest(chat: string) {
    do await new Promise(setImmediate)
    while (loop.isRunning(chat))
    return loop.chats.get(chat)
  }

  /** A chat with a name of its own, so that its model is asked for none. */
  async function begin(words: string) {
    const { id } = await loop.start(words, { pick: { model: MODEL } })
    return loop.chats.update(id, { named: 'person' }) ?? Promise.reject(new Error('no chat'))
  }

  return {
    ...app,
    loop,
    rest,
    begin,
    /** Begins a chat and waits for its first answer. */
    async chat(words = 'hello') {
      const { id } = await begin(words)
      return (await rest(id)) ?? Promise.reject(new Error('the chat is gone'))
    },
  }
}

/** The model’s call of a function. */
export const calling = (name: string, args: object = {}) => ({
  calls: [{ name: 'call', arguments: { name, args } }],
})

export function addExtension({ known }: Engine, id: string, more: Partial<Identity> = {}) {
  known.extensions.push({ id, name: id, ...more } as Identity)
}

export function addConnector({ known }: Engine, id: string, name: string, line = '') {
  known.connectors.push({ id, identity: { id, name, line } } as LoadedConnector)
}

/** Coding helpers by their names, each in a state. */
export function helpersIn(states: Record<string, HelperState>): TestAppOptions['helpers'] {
  const idOf = (name: string) => name.toLowerCase().replaceAll(' ', '-')
  const names = Object.keys(states)
  return {
    list: () => names.map((name) => ({ id: idOf(name), name, models: [] }) as never as HelperInfo),
    detect: async (id) => states[names.find((name) => idOf(name) === id) ?? ''] ?? 'not_installed',
  }
}

type Answer = Record<string, unknown> | ((input: Record<string, unknown>) => unknown)

/** An engine whose other apps are stand-ins: each function answers with the data given for it. */
export async function startApps(t: TestContext, answers: Record<string, Answer> = {}) {
  const app = await testApp(t)
  const calls: { name: string; input: Record<string, unknown> }[] = []
  for (const name of Object.keys(answers)) {
    app.add(name, (input) => {
      calls.push({ name, input })
      const answer = answers[name]
      return { data: typeof answer === 'function' ? answer(input) : answer }
    })
  }
  return { ...app, answers, calls }
}
