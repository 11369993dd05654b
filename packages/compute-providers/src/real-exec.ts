import { type ChildProcess, spawn } from 'node:child_process'
import { cleanEnv } from '#packages/os'
import type { RunOptions, RunResult } from './types.ts'

/** How long output may still come when a program has ended but left a child that holds its pipes. */
const REST_MS = 1000

/** Of each output so many letters are kept, the last ones: they say why a program failed. */
const LONGEST_OUTPUT = 8_000_000
/** What goes on without an end is told in lines of this length. */
const LONGEST_LINE = 100_000

/** Runs an outside program with none of the engine’s own keys in its environment. It never throws. */
export async function realExec(
  program: string,
  args: string[],
  { env, onLine, timeout }: RunOptions = {},
): Promise<RunResult> {
  let child: ChildProcess
  try {
    child = spawn(program, args, {
      env: { ...cleanEnv(), ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
  } catch (error) {
    // An argument that no program can be given.
    return { code: 127, stdout: '', stderr: (error as Error).message }
  }

  const stdout = outputOf(child.stdout, onLine)
  const stderr = outputOf(child.stderr, onLine)
  const limits =
    timeout === undefined
      ? []
      : [
          setTimeout(() => {
            stderr.text += `\nit took longer than ${timeout / 1000} seconds`
            child.kill()
          }, timeout),
          // One that hangs may not hear the first.
          setTimeout(() => child.kill('SIGKILL'), timeout + REST_MS),
        ]
  const end = await endOf(child)
  limits.forEach(clearTimeout)

  if (end instanceof Error) {
    return { code: 127, stdout: stdout.text, stderr: stderr.text + end.message }
  }
  stdout.finish()
  stderr.finish()
  return { code: end ?? 1, stdout: stdout.text, stderr: stderr.text }
}

/** Its exit code, null when a signal ended it, or why it couldn’t start. */
function endOf(child: ChildProcess): Promise<number | null | Error> {
  return new Promise((resolve) => {
    let rest: NodeJS.Timeout | undefined
    child.on('error', (error) => {
      // A signal that couldn’t be sent comes here too, while the program goes on.
      if (child.pid === undefined) resolve(error)
    })
    child.on('exit', (code) => {
      const giveUp = () => {
        child.stdout?.destroy()
        child.stderr?.destroy()
        resolve(code)
      }
      // An immediate comes after what lies in the pipes was read, however long this process was busy.
      rest = setTimeout(() => setImmediate(giveUp), REST_MS)
    })
    child.on('close', (code) => {
      clearTimeout(rest)
      resolve(code)
    })
  })
}

/** Keeps what a stream says, and tells its lines as soon as they are whole. */
function outputOf(stream: ChildProcess['stdout'], onLine: RunOptions['onLine']) {
  const output = { text: '', finish: () => tell([tail]) }
  let tail = ''

  function tell(lines: string[]) {
    for (const line of lines.filter((line) => line.trim())) {
      try {
        onLine?.(line)
      } catch {
        // Whoever can’t take its progress mustn’t end the process that runs it.
      }
    }
  }

  stream?.setEncoding('utf8').on('data', (piece: string) => {
    output.text += piece
    if (output.text.length > 2 * LONGEST_OUTPUT) output.text = output.text.slice(-LONGEST_OUTPUT)
    if (!onLine) return
    const lines = (tail + piece).split(/\r\n|\n|\r/)
    tail = lines.pop() ?? ''
    if (tail.length > LONGEST_LINE) {
      lines.push(tail)
      tail = ''
    }
    tell(lines)
  })
  return output
}
