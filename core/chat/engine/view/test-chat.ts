import type { TestContext } from 'node:test'
import type { NewChatEntry } from '#packages/agent'
import type { Card, StepState } from '#packages/contracts'
import { chats } from '../chats/chats.ts'
import { startApps } from '../test-chat.ts'

type Entry = NewChatEntry extends infer Row
  ? Row extends unknown
    ? Omit<Row, 'chat' | 'exchange'>
    : never
  : never

interface Turn {
  entries?: Entry[]
  /** Each with its state and the app that it names. */
  steps?: [text: string, state?: StepState, at?: number, app?: string][]
  /** How its run stands; null for an exchange without one. */
  state?: 'working' | 'worked' | 'failed' | 'stopped' | 'interrupted' | null
  woke?: string
}

/** A chat whose turns are written as the chat loop leaves them. */
export async function startChat(t: TestContext, answers?: Parameters<typeof startApps>[1]) {
  const apps = await startApps(t, answers)
  const { e } = apps
  const entries = e.agents.record
  const all = chats(e, entries)
  const { id } = all.create('hello')
  let n = 0

  function say(...added: Entry[]) {
    return added.map((entry) => entries.add({ ...entry, chat: id, exchange: n } as NewChatEntry))
  }

  function turn({ entries: said = [], steps = [], state = 'worked', woke }: Turn) {
    n++
    say(...said)
    if (state === null) return ''
    const base = { app: 'chat', function: 'chat.reply', origin: 'chat', what: '' } as const
    const run = e.runs.start({ ...base, chat: id })
    for (const [text, step = 'done', at = e.store.now(), app] of steps) {
      e.runs.step(run.id, text, { state: step, at, ...(app ? { app } : {}) })
    }
    if (state === 'interrupted') e.runs.interrupt(run.id)
    else if (state !== 'working') e.runs.end(run.id, state)
    const { started } = run
    all.exchanges.put({
      id: `${id}:${n}`,
      chat: id,
      n,
      run: run.id,
      started,
      ...(woke ? { woke } : {}),
    })
    return run.id
  }

  async function open() {
    const chat = all.get(id)
    if (!chat) throw new Error('the chat is gone')
    return all.full(chat)
  }
  return { ...apps, chats: all, id, say, turn, open }
}

/** The result of one call of a function by its name. */
export function called(
  name: string,
  card?: Partial<Card>,
  { args = {}, result = '' }: { args?: object; result?: string } = {},
): Entry {
  const whole = card && { state: 'done', summary: '', made: [], run: '', ...card }
  const call = { id: `call-${name}`, name: 'call', args: { name, args } }
  return { kind: 'result', call, result, ...(whole ? { card: whole } : {}) }
}
