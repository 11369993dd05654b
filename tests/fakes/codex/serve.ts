import { writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as wait } from 'node:timers/promises'
import type { AgentPlay, CodexPlay, FakeCodex } from './fake-codex.ts'
import { trustFolder } from './trust-folder.ts'

type Fields = Record<string, unknown>

/** How long after its answer to `turn/start` the turn begins. */
const BEGINS_MS = 40
const NO_TURN = { code: -32_600, message: 'no active turn to interrupt' }

/** The diffs of changes that are played without one. */
const DIFFS = { add: 'one\n', update: '@@ -1 +1 @@\n-# a\n+# b\n', delete: 'one\n' }

/** The app server: it ends with its input. */
export function serve(fake: FakeCodex, told: (message: object) => void) {
  const print = (message: Fields) => process.stdout.write(`${JSON.stringify(message)}\n`)
  const turn = { id: `turn-${process.pid}` }
  const replies: ((result: Fields) => void)[] = []
  const stop = new AbortController()
  /** What the thread was told and the model hasn’t read yet. */
  const unread: unknown[] = []
  let threadId = `thread-${process.pid}`
  let begun = false
  let items = 0

  const notify = (method: string, params: Fields) =>
    print({ method, params: { threadId, ...params } })

  const input = createInterface({ input: process.stdin })
  input.on('close', () => process.exit(0))
  input.on('line', (line) => {
    const message = JSON.parse(line)
    told(message)
    const { id, method, params, result = {} } = message
    if (method === undefined) return replies[id]?.(result)
    if (id === undefined) return
    const tooEarly = method === 'turn/interrupt' && !begun ? NO_TURN : undefined
    const error = fake.refuses?.[method] ?? tooEarly
    if (error) return print({ id, error })
    print({ id, result: resultOf(method, params) })
    if (method === 'turn/start' || method === 'turn/steer') unread.push(params.input)
    if (method === 'turn/start') void work()
    if (method === 'turn/interrupt') stop.abort()
  })

  function resultOf(method: string, params: Fields): Fields {
    if (method === 'thread/resume') threadId = String(params.threadId)
    if (method.startsWith('thread/')) {
      if (params.sandbox !== 'read-only') trustFolder(process.cwd())
      return { thread: { id: threadId } }
    }
    return method === 'turn/start' ? { turn } : {}
  }

  async function work() {
    await wait(BEGINS_MS)
    begun = true
    notify('turn/started', { turn })
    readBack()
    await pause(fake.thinks)
    for (const play of fake.plays ?? ['Hi']) {
      if (stop.signal.aborted) break
      await act(play)
      // Words said meanwhile are read between two steps.
      readBack()
    }
    begun = false
    const ends = stop.signal.aborted ? { status: 'interrupted' } : fake.ends
    notify('turn/completed', { turn: { ...turn, status: 'completed', ...ends } })
  }

  /** An interrupt cuts it short. */
  const pause = (ms = 0) => wait(ms, undefined, { signal: stop.signal }).catch(() => {})

  function readBack() {
    for (const content of unread.splice(0)) tellItem({ type: 'userMessage', content })
  }

  /** An item that is whole as soon as it begins. */
  function tellItem(fields: Fields) {
    const item = { id: nextItem(), ...fields }
    notify('item/started', { item })
    notify('item/completed', { item })
  }

  async function act(play: CodexPlay) {
    if (typeof play === 'string') {
      const item = { type: 'agentMessage', id: nextItem(), text: play }
      return notify('item/completed', { item })
    }
    if ('agent' in play) return void workBeside(play)
    if ('method' in play) {
      if (play.asks) await ask(play.method, play.params)
      else notify(play.method, play.params as Fields)
      return
    }
    const runs = 'runs' in play
    const type = runs ? 'commandExecution' : 'fileChange'
    const id = nextItem()
    const item = runs
      ? { type, id, command: `/bin/bash -lc '${play.runs}'` }
      : { type, id, changes: changesOf(play.changes) }
    notify('item/started', { item })
    const reply = play.asks
      ? await ask(`item/${type}/requestApproval`, { itemId: id, command: item.command })
      : { decision: 'accept' }
    if (reply.decision !== 'accept') {
      return notify('item/completed', { item: { ...item, status: 'declined' } })
    }
    if (runs) await pause(play.ms)
    const output = runs ? { exitCode: play.exit ?? 0, aggregatedOutput: play.output ?? '' } : {}
    notify('item/completed', { item: { ...item, status: 'completed', ...output } })
  }

  async function workBeside({ agent, ms = 0, writes, ends = 'completed' }: AgentPlay) {
    const activity = {
      type: 'subAgentActivity',
      agentThreadId: `${agent}-thread`,
      agentPath: `/root/${agent}`,
      model: 'gpt-6-luna',
    }
    tellItem({ ...activity, kind: 'started' })
    await wait(ms / 2)
    tellItem({ ...activity, kind: 'interacted' })
    await wait(ms / 2)
    if (writes) writeFileSync(writes, agent)
    tellItem({ ...activity, kind: ends })
  }

  function ask(method: string, params: object): Promise<Fields> {
    return new Promise((answer) => {
      const id = replies.push(answer) - 1
      print({ id, method, params: { threadId, ...params } })
    })
  }

  function nextItem(): string {
    items += 1
    return `item-${items}`
  }
}

function changesOf(changes: Extract<CodexPlay, { changes: unknown }>['changes']): object[] {
  return Object.entries(changes).map(([path, change]) => {
    const { type, diff } =
      typeof change === 'string' ? { type: change, diff: DIFFS[change] } : change
    return { path: resolve(path), kind: { type }, diff }
  })
}
