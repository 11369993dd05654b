import { existsSync, realpathSync } from 'node:fs'
import { join } from 'node:path'
import { type FunctionContext, TessaryError } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { diskFiles } from '#packages/store'
import { theBench } from '../bench/bench.ts'
import { envFor } from '../bench/environments.ts'
import { launch } from '../fence/launch.ts'
import { fileInPlace } from '../places/file-in-place.ts'
import { lab } from '../state/lab.ts'
import { grace } from '../state/processes.ts'
import type { RunExit } from '../types/bench.ts'
import type { KeptSpec } from '../types/shelf.ts'
import { toModels } from './hand-over.ts'
import { type KeptRow, rowsOf } from './rows-back.ts'
import { noteUsed } from './used.ts'

/** Bytes that a program may give back, and letters that it may print. */
const MOST_BACK = 64 * 1024 * 1024
/** Lines of a failed program that its failure tells. */
const ERROR_LINES = 20

export interface KeptInput {
  rows?: KeptRow[]
  args?: Record<string, string | number | boolean>
}

/**
 * Runs a kept function’s program on rows, behind the wall, with neither pages nor models; gives the rows
 * that come back. The program gets its rows both as a file and on its input.
 */
export async function callKept(
  spec: KeptSpec,
  input: KeptInput,
  ctx: Pick<FunctionContext, 'paths' | 'run'>,
): Promise<KeptRow[]> {
  const signal = lab().e.runs.signalOf(ctx.run.id)
  try {
    return await runKept(spec, input, ctx.paths.temp(), signal)
  } catch (error) {
    // A stop takes the folder away, too: whatever failed then is no news.
    signal.throwIfAborted()
    throw error
  }
}

async function runKept(
  spec: KeptSpec,
  { rows = [], args = {} }: KeptInput,
  temp: string,
  signal: AbortSignal,
): Promise<KeptRow[]> {
  const { name, file, needs = [], shelf } = spec
  if (!existsSync(file)) {
    throw new TessaryError(`${name}’s file isn’t on the shelf any more (${file}).`, { status: 404 })
  }
  const folder = realpathSync(temp)
  const files = diskFiles(folder)
  const sent = JSON.stringify({ rows, args })
  files.writeBytes('in.json', sent)
  if (needs.length > 0) {
    files.writeBytes('.lab/requirements.txt', needs.map((line) => `${line}\n`).join(''))
  }
  const env = await envFor(folder)

  const flags = Object.entries(args).flatMap(([key, value]) => [`--${key}`, String(value)])
  const output = keptOutput()
  const program = await launch({
    experiment: keptRunName(shelf),
    pile: folder,
    env,
    args: [join(theBench().paths.code, 'run.py'), file, ...(spec.args ?? []), ...flags],
    stdin: true,
    more: { LAB_IN: join(folder, 'in.json'), LAB_OUT: join(folder, 'out.json') },
    onLine: output.hear,
    onEvent({ t, id }, reply) {
      if (t !== 'call') return
      const error = 'A kept function reaches no pages and no models: do that in an experiment.'
      reply({ t: 'reply', id, ok: false, error })
    },
  })
  const { e } = lab()
  // Whoever stops the run may do so outside the engine’s own calls.
  const stop = () => void inEngine(e, () => program.stop(grace()))
  signal.addEventListener('abort', stop)
  if (signal.aborted) stop()
  program.send(sent)
  program.end()
  const exit = await program.done
  signal.removeEventListener('abort', stop)

  noteCall(shelf)
  if (exit.code !== 0) throw output.failure(name, exit)
  const tooMuch = () =>
    new TessaryError(`${name} gave back too much.`, { fix: 'Call it with fewer rows.' })
  // The program may have left a link there.
  const out = await fileInPlace(folder, 'out.json', ({ size, read }) => {
    if (size > MOST_BACK) throw tooMuch()
    return read().toString()
  })
  if (out === undefined && output.isCut()) throw tooMuch()
  const back = rowsOf(out, output.printed())
  if (!back) throw tooMuch()
  return back
}

/**
 * Names the run’s own folders, which all calls of one function share. No experiment’s id has a dot: one
 * of that name would lend it its keys.
 */
function keptRunName({ kind, name }: KeptSpec['shelf']): string {
  return `kept.${kind}-${name}`.toLowerCase().replace(/[^a-z0-9.-]+/g, '-')
}

function noteCall({ kind, name }: KeptSpec['shelf']) {
  const { closed, log } = lab()
  if (closed.aborted) return
  try {
    noteUsed(`${kind}:${name}`)
    if (kind === 'model') toModels()
  } catch (error) {
    log(`lab: the use of ${name} wasn’t noted`, error)
  }
}

/** What the program prints: all of its output, and the end of its errors. */
function keptOutput() {
  const lines: string[] = []
  const errors: string[] = []
  let letters = 0
  let lastError = ''
  return {
    hear(line: string, isError: boolean) {
      if (isError) {
        errors.push(line)
        if (errors.length > ERROR_LINES) errors.shift()
        if (line.trim()) lastError = line
      } else {
        letters += line.length + 1
        if (letters <= MOST_BACK) lines.push(line)
      }
    },
    isCut: () => letters > MOST_BACK,
    printed: () => lines.join('\n'),
    failure(name: string, { code, signal }: RunExit) {
      const why = lastError || `it ended with ${code ?? signal}`
      return new TessaryError(`${name} didn’t finish: ${why}`, { detail: errors.join('\n') })
    },
  }
}
