import { existsSync, lstatSync, realpathSync } from 'node:fs'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, posix } from 'node:path'
import { MOST_OUTPUT, NO_SANDBOX, sandboxed } from '#packages/sandbox'
import { own } from '../../graph.ts'
import { isWorkingFile } from '../../working-files.ts'
import type { ScriptAsk, ScriptResult, ScriptWhere } from '../types.ts'
import { interpreterFor } from './interpreter.ts'
import { FILES, layOutProgram } from './lay-out-program.ts'
import { runWalled } from './run-walled.ts'
import { scriptData } from './script-data.ts'
import { scriptFailure } from './script-failure.ts'
import { stampsBelow, writtenSince } from './written-files.ts'

const SCRIPT_MS = 5 * 60_000
const PRINTED_CHARS = 8000
/** In bytes: more could take the whole computer’s within seconds. */
const MOST_MEMORY = 4e9

/** With the script’s places, all that its environment holds. */
const ENV = {
  PATH: '/usr/bin:/bin',
  LANG: 'en_US.UTF-8',
  PYTHONDONTWRITEBYTECODE: '1',
  PYTHONUNBUFFERED: '1',
  // The desktop shell’s runtime opens a window unless it is told to be plain Node.
  ...(process.versions.electron ? { ELECTRON_RUN_AS_NODE: '1' } : {}),
}

/**
 * Runs a script of a program behind a wall: it gets the approved files, writes the program’s
 * `files/` alone and reaches the internet only where the step says so. Throws with the words that fail it.
 */
export async function runScript(ask: ScriptAsk, where: ScriptWhere): Promise<ScriptResult> {
  if (!(await sandboxed())) throw new Error(`${NO_SANDBOX}: a script runs only inside one`)
  // Walls go by real paths.
  const program = realFolder(where.folder)
  await mkdir(join(program, FILES), { recursive: true })
  if (!lstatSync(join(program, FILES)).isDirectory()) {
    throw new Error(`${FILES} in the automation's folder is a link: scripts write only inside it`)
  }
  const work = await mkdtemp(join(realpathSync(where.temp?.() ?? tmpdir()), 'tessary-script-'))
  try {
    return await runIn(work, program, ask, where)
  } finally {
    // What a script made unremovable goes with the run’s temporary folder.
    await rm(work, { recursive: true, force: true }).catch(() => {})
  }
}

/** One that is away isn’t made anew: the real one could no longer come back to its place. */
function realFolder(folder: string): string {
  if (!existsSync(folder)) throw new Error("the automation's folder isn't there now")
  return realpathSync(folder)
}

/** `work` is this script’s own folder, which goes with its end. */
async function runIn(
  work: string,
  program: string,
  ask: ScriptAsk,
  where: ScriptWhere,
): Promise<ScriptResult> {
  const { check, offline, signal, timeoutMs = SCRIPT_MS } = where
  const folder = join(work, 'folder')
  const places = {
    HOME: join(work, 'home'),
    TMPDIR: join(work, 'tmp'),
    INPUT: join(work, 'input.json'),
    OUTPUT: join(work, 'output.json'),
    FILES: join(check ? folder : program, FILES),
    FOLDER: folder,
  }
  for (const dir of [folder, places.HOME, places.TMPDIR]) await mkdir(dir)
  await layOutProgram(program, folder, where)
  const input = JSON.stringify(ask.input) ?? 'null'
  await writeFile(places.INPUT, input)
  const script =
    ask.file === null ? await writeScript(work, ask) : join(folder, scriptPath(ask.file, where))
  const { program: interpreter, reads } = await interpreterFor(ask, where)

  const before = await stampsBelow(places.FILES, FILES)
  const wall = {
    write: [places.FILES, work],
    read: reads,
    allowNet: ask.network && !check && !offline,
    alone: true,
    keepModes: true,
    memory: MOST_MEMORY,
  }
  let heard = ''
  const result = await runWalled(interpreter, [script], wall, {
    cwd: folder,
    env: { ...ENV, ...places },
    timeoutMs,
    signal,
    stdin: input,
    endsAll: true,
    onLine(line) {
      heard = line.trim() || heard
    },
  })
  if (result.code !== 0) throw new Error(scriptFailure(result, ask, { check, timeoutMs }))

  // Of a long output only the start is kept, but all its lines are heard.
  const lastLine = result.out.length < MOST_OUTPUT ? lastLineOf(result.out) : heard
  const data = await scriptData(places.OUTPUT, lastLine)
  const files = writtenSince(before, await stampsBelow(places.FILES, FILES))
  const isLong = result.out.length > PRINTED_CHARS
  const printed = isLong ? `${result.out.slice(0, PRINTED_CHARS)}…` : result.out
  return check ? { data, files: [], printed, held: files } : { data, files, printed }
}

/** The script’s path among the working files that the run began with: nothing else is started. */
function scriptPath(file: string, { files }: ScriptWhere): string {
  const path = posix.normalize(file)
  if (isWorkingFile(path) && own(files, path) !== undefined) return path
  throw new Error(`there is no script ${file} in this automation`)
}

async function writeScript(work: string, { language, code }: ScriptAsk): Promise<string> {
  const script = join(work, language === 'python' ? 'script.py' : 'script.mjs')
  await writeFile(script, code ?? '')
  return script
}

function lastLineOf(text: string): string {
  const lines = text.trimEnd()
  return lines.slice(lines.lastIndexOf('\n') + 1).trim()
}
