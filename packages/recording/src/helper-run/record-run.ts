import { type ChildProcess, spawn } from 'node:child_process'
import { connect } from 'node:net'
import { constants } from 'node:os'
import type { Readable, Writable } from 'node:stream'
import { text } from 'node:stream/consumers'
import { lineSplitter } from '../folder/line-splitter.ts'
import type { Mask, RecordConfig } from '../types/index.ts'
import { isTurn } from './is-turn.ts'
import { runNotes } from './run-notes.ts'
import { SIGNALS } from './signals.ts'
import { relayTools } from './tool-relay.ts'

/** After that the engine would kill this program, and nobody would end the helper. */
const PATIENCE_MS = 4_500
/** A question for a person waits at the end of an unfinished line. */
const QUESTION_MS = 200

/** How long the outputs of an ended helper are still read: what it started may hold them for ever. */
const LAST_WORDS_MS = 1_000

/** Runs the helper, passing everything through, and keeps the run. Answers its exit code. */
export async function recordRun(config: RecordConfig, args: string[]): Promise<number> {
  const mask = config.mask === undefined ? undefined : await maskFrom(config.mask)
  const notes = runNotes(config, args, mask)
  const ownArgs = await relayTools(args, notes, mask)

  const child = spawn(config.realBin, mask ? ownArgs.map((arg) => mask.unswapText(arg)) : ownArgs, {
    env: ownEnv(),
    stdio: ['pipe', 'pipe', 'pipe'],
  })
  endsWithUs(child, notes.save)
  // It may stop reading before all is said.
  child.stdin.on('error', () => {})

  const question = isTurn(args) ? undefined : QUESTION_MS
  const swap = mask && ((line: string) => mask.swapWords(line))
  const unswap = mask && ((line: string) => mask.unswapWords(line))
  const flushInput = passOn(process.stdin, child.stdin, { change: unswap }, (line) =>
    notes.add('in', line),
  )
  process.stdin.on('end', () => {
    flushInput()
    child.stdin.end()
  })
  const outputs = [
    passOn(child.stdout, process.stdout, { change: swap, question }, (_, line) =>
      notes.add('out', line),
    ),
    passOn(child.stderr, process.stderr, { change: swap, question }, (_, line) =>
      notes.add('err', line),
    ),
  ]

  const { code, signal } = await endOf(child)
  for (const flush of [flushInput, ...outputs]) flush()
  notes.end(code)
  return code ?? 128 + (signal ? constants.signals[signal] : 0)
}

interface PassOptions {
  /** What each line becomes; without it every byte goes on as it came. */
  change?: (line: string) => string
  /** After so many milliseconds an unfinished line counts as a line. */
  question?: number
}

/** Answers what tells the last, unfinished line. */
function passOn(
  from: Readable,
  to: Writable,
  { change, question }: PassOptions,
  onLine: (came: string, went: string) => void,
): () => void {
  let idle: NodeJS.Timeout | undefined
  let ending = '\n'
  const lines = lineSplitter((line) => {
    const changed = change?.(line) ?? line
    onLine(line, changed)
    if (change) to.write(changed + ending)
  })
  const flush = () => {
    clearTimeout(idle)
    ending = ''
    lines.flush()
    ending = '\n'
  }
  from.on('data', (piece: Buffer) => {
    if (!change) to.write(piece)
    lines.take(piece)
    clearTimeout(idle)
    if (question) idle = setTimeout(flush, question)
  })
  return flush
}

/** Passes signals on, and kills it when it doesn’t heed them. */
function endsWithUs(child: ChildProcess, onSignal: () => void) {
  for (const signal of SIGNALS) {
    process.on(signal, () => {
      child.kill(signal)
      onSignal()
      setTimeout(() => child.kill('SIGKILL'), PATIENCE_MS).unref()
    })
  }
}

function endOf(child: ChildProcess) {
  child.once('exit', () => {
    const leftOver = setTimeout(() => {
      child.stdout?.destroy()
      child.stderr?.destroy()
    }, LAST_WORDS_MS)
    child.once('close', () => clearTimeout(leftOver))
  })
  return new Promise<{ code: number | null; signal: NodeJS.Signals | null }>((resolve, reject) => {
    child.once('error', reject)
    child.once('close', (code, signal) => resolve({ code, signal }))
  })
}

/** What makes the desktop shell’s program act as plain Node is for this program alone. */
function ownEnv(): NodeJS.ProcessEnv {
  const { ELECTRON_RUN_AS_NODE: _plain, ...env } = process.env
  return env
}

/** It never stands in a file, an argument or the environment. */
async function maskFrom(socket: string): Promise<Mask> {
  const [{ Mask }, { openTable }] = await Promise.all([
    import('../mask/mask.ts'),
    import('../mask/table.ts'),
  ])
  return new Mask(openTable(await text(connect(socket))))
}
