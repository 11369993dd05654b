import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises'
import { helperRequest } from '../folder/helper-request.ts'
import { isPlain } from '../normal/canonical.ts'
import { unscrubText } from '../normal/scrub.ts'
import { stabiliseText } from '../normal/stabilise.ts'
import type { HelperTurn, NormaliseOptions, PlayConfig } from '../types/index.ts'
import { callTool } from './call-tool.ts'
import { chooseRun } from './choose-run.ts'
import { folderFiles } from './folder-files.ts'
import { hearing, linesOf, numberOf, stillNow } from './input.ts'
import { isTurn } from './is-turn.ts'
import { leaveMiss } from './leave-miss.ts'
import { parsed } from './post.ts'
import { putBack } from './put-back.ts'
import { type SharedIds, sharedIds } from './shared-ids.ts'
import { SIGNALS } from './signals.ts'

/** As of a program that a signal ended. */
const TERMINATED = 143

const STRANGE = 'The recording doesn’t hold what this helper was asked.\n'

/** Plays the recorded run that these arguments ask for. Answers its exit code. */
export async function playRun(config: PlayConfig, args: string[]): Promise<number> {
  const { helper, home, state } = config
  const folder = isTurn(args) ? process.cwd() : ''
  const files = folder ? folderFiles(folder, { home })() : undefined
  const requestWith = (ids?: NormaliseOptions['ids']) =>
    helperRequest(helper, args, folder, files, home, ids)

  const input = linesOf(process.stdin)
  const first = folder ? (await input.next()).value : undefined
  const turn = chooseRun(config, requestWith(), folder, first)
  if (!turn) {
    process.stderr.write(STRANGE)
    return 1
  }
  const ids = sharedIds(state)
  ids.pair(requestWith('keep'), turn.head.request)
  return playTurn(config, { args, folder, turn, ids, input: withFirst(first, input) })
}

interface Play {
  args: string[]
  /** Empty for what does no work. */
  folder: string
  turn: HelperTurn
  ids: SharedIds
  input: AsyncIterable<string>
}

async function playTurn(config: PlayConfig, play: Play): Promise<number> {
  const { args, folder, turn, ids, input } = play
  const { head, events } = turn
  const { home, factor } = config
  const options: NormaliseOptions = { home }
  const withIds: NormaliseOptions = { home, ids: 'keep' }
  /** Numbers of requests to the helper: recorded to this run’s. */
  const numbers = new Map<number, number>()
  const stopped = Promise.withResolvers<number>()
  let filesAreBack = false

  /** The files are there before the last line: whoever hears it looks at them. */
  function leaveFiles() {
    if (filesAreBack || !folder) return
    filesAreBack = true
    for (const path of putBack(config, folder, turn, ids)) {
      const diff = [{ path, recorded: 'changed by the helper', now: 'not put back' }]
      leaveMiss(config, { request: head.request, nearest: head.request, diff })
    }
  }

  const heard = hearing(
    events.filter(([, kind]) => kind === 'in').map(([, , text]) => text),
    options,
    {
      onHeard(recorded, now) {
        ids.pair(stabiliseText(now, withIds), recorded)
        const [before, number] = [numberOf(recorded), numberOf(now)]
        if (before !== undefined && number !== undefined) numbers.set(before, number)
      },
      onStrange(now, recorded = '') {
        const line = { recorded, now: stillNow(now, options) }
        leaveMiss(config, { request: head.request, nearest: head.request, diff: [], line })
        process.stderr.write(STRANGE)
        stopped.resolve(1)
      },
    },
  )
  void heard.hearAll(input)
  for (const signal of SIGNALS) {
    process.on(signal, () => {
      leaveFiles()
      stopped.resolve(TERMINATED)
    })
  }

  async function playEvents(): Promise<number> {
    const lastLine = events.findLastIndex(([, kind]) => kind === 'out')
    let lastMs = 0
    for (const [index, [at, kind, recorded]] of events.entries()) {
      if (kind === 'commit') continue
      if (kind === 'in') await heard.next()
      // Else the player’s clock jumps as it hears the lines.
      else if (config.wait) await wait((at - lastMs) * factor)
      else await nextTurn()
      lastMs = at
      if (kind === 'in') continue

      const text = ids.echo(unscrubText(recorded, options))
      if (kind === 'tool') await callTool(args, JSON.parse(text), ids)
      if (index === lastLine) leaveFiles()
      if (kind === 'out') process.stdout.write(`${withNumber(text, numbers)}\n`)
      if (kind === 'err') process.stderr.write(`${text}\n`)
    }
    leaveFiles()
    // It was ended from outside, and is again.
    if (head.code === null) await heard.ended
    return head.code ?? TERMINATED
  }

  return Promise.race([playEvents(), stopped.promise])
}

/** An answer names the request to which it belongs. */
function withNumber(line: string, numbers: Map<number, number>): string {
  if (numbers.size === 0) return line
  const message = parsed(line)
  if (!isPlain(message) || typeof message.id !== 'number' || 'method' in message) return line
  const id = numbers.get(message.id)
  return id === undefined || id === message.id ? line : JSON.stringify({ ...message, id })
}

async function* withFirst(first: string | undefined, more: AsyncIterable<string>) {
  if (first !== undefined) yield first
  yield* more
}
