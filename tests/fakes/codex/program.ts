/* The program that `fakeCodex` puts into a home. */
import { createInterface } from 'node:readline'
import { setTimeout as wait } from 'node:timers/promises'
import { playedHelper } from '../helper-program.ts'
import type { CodexPlay, FakeCodex } from './fake-codex.ts'

type Fields = Record<string, unknown>

const { fake, args, told } = playedHelper<FakeCodex>()
const command = args.join(' ')

if (command === 'app-server --help') {
  process.stdout.write(fake.help ?? 'Usage: codex app-server [OPTIONS]\n')
} else if (command === 'debug models --bundled') {
  process.stdout.write(JSON.stringify({ models: fake.models ?? [] }))
} else if (command === 'login status') {
  process.stderr.write(`WARNING: no color\n${fake.status ?? 'Logged in using ChatGPT'}\n`)
} else if (args[0] === 'login') {
  process.stdout.write('Open \x1b[94mhttps://codex.example/device\x1b[0m\nEnter AB12-CD34E\n')
  process.stderr.write('Successfully logged in\n')
} else if (fake.dies) {
  process.stderr.write(fake.dies)
} else {
  serve()
}

function serve() {
  const print = (message: Fields) => process.stdout.write(`${JSON.stringify(message)}\n`)
  const turn = { id: `turn-${process.pid}` }
  const replies: ((result: Fields) => void)[] = []
  const stop = new AbortController()
  let threadId = `thread-${process.pid}`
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
    const error = fake.refuses?.[method]
    if (error) return print({ id, error })
    print({ id, result: resultOf(method, params) })
    if (method === 'turn/start') work()
    if (method === 'turn/interrupt') stop.abort()
  })

  function resultOf(method: string, params: Fields): Fields {
    if (method === 'thread/resume') threadId = String(params.threadId)
    if (method.startsWith('thread/')) return { thread: { id: threadId } }
    return method === 'turn/start' ? { turn } : {}
  }

  async function work() {
    notify('turn/started', { turn })
    for (const play of fake.plays ?? ['Hi']) {
      if (!stop.signal.aborted) await act(play)
    }
    const ends = stop.signal.aborted ? { status: 'interrupted' } : fake.ends
    notify('turn/completed', { turn: { ...turn, status: 'completed', ...ends } })
  }

  async function act(play: CodexPlay) {
    if (typeof play === 'string') {
      return notify('item/completed', {
        item: { type: 'agentMessage', id: nextItem(), text: play },
      })
    }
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
    if (runs) await wait(play.ms ?? 0, undefined, { signal: stop.signal }).catch(() => {})
    const output = runs ? { exitCode: play.exit ?? 0, aggregatedOutput: play.output ?? '' } : {}
    notify('item/completed', { item: { ...item, status: 'completed', ...output } })
  }

  function ask(method: string, params: object): Promise<Fields> {
    return new Promise((resolve) => {
      const id = replies.push(resolve) - 1
      print({ id, method, params: { threadId, ...params } })
    })
  }

  function nextItem(): string {
    items += 1
    return `item-${items}`
  }
}

function changesOf(changes: Record<string, string>): object[] {
  return Object.entries(changes).map(([path, type]) => ({ path, kind: { type }, diff: '' }))
}
