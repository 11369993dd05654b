import { type ChildProcessWithoutNullStreams, execFile, spawn } from 'node:child_process'
import { TessaryError } from '#packages/contracts'
import { REAL_PROBE } from '../../state/processes.ts'
import type { Pty, PtyRequest } from '../../types/pty.ts'
import { helperProgram } from './helper-program.ts'
import { ptyHandle, wholeSize } from './pty-handle.ts'
import type { PtyHelper } from './pty-way.ts'

const STTY_MS = 2000
/** The first thing a helper prints: the program’s process id and its terminal. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: the hello is a terminal’s own sequence
const HELLO = /\u001b\]6973;(\d+);([^\u0007]*)\u0007/

/** Starts the program on a terminal that a program of the system makes, and passes on. */
export function openByHelper(helper: PtyHelper, request: PtyRequest): Pty {
  const size = wholeSize(request.rows, request.cols)
  const { cmd, args, env } = helperProgram(helper, { ...request, ...size })
  let hello: { pid: number; tty?: string } | undefined
  /** What came before the hello was whole. */
  let early = ''
  let newSize: { rows: number; cols: number } | undefined

  const child = start(cmd, args, request.cwd, env)
  const { pty, print, end } = ptyHandle(request, {
    pid: () => hello?.pid,
    tty: () => hello?.tty,
    write: (text) => child.stdin.write(text),
    resize(rows, cols) {
      newSize = { rows, cols }
      setSize()
    },
    signal(name) {
      if (hello) REAL_PROBE.kill(hello.pid, name)
      if (name === 'SIGKILL' && child.pid) REAL_PROBE.kill(child.pid, name)
    },
  })

  child.stdout.setEncoding('utf8').on('data', (text: string) => {
    if (hello) return print(text)
    early += text
    const match = HELLO.exec(early)
    if (!match) return
    hello = { pid: Number(match[1]), tty: match[2]?.trim() || undefined }
    setSize()
    print(early.replace(match[0], ''))
    early = ''
  })
  child.stderr.setEncoding('utf8').on('data', (text: string) => {
    print(text.replace(/\r?\n/g, '\r\n'))
  })
  child.stdin.on('error', () => {})
  child.on('error', (error: NodeJS.ErrnoException) => {
    if (child.pid) return
    print(`${cmd}: ${error.code === 'ENOENT' ? 'not on this device' : error.message}\r\n`)
    end({ code: 127, signal: null })
  })
  child.on('close', (code, signal) => {
    print(early)
    end({ code, signal })
  })
  return pty

  function setSize() {
    if (!newSize || !hello?.tty) return
    const { rows, cols } = newSize
    const file = process.platform === 'darwin' ? '-f' : '-F'
    const sttyArgs = [file, hello.tty, 'rows', String(rows), 'cols', String(cols)]
    execFile('stty', sttyArgs, { timeout: STTY_MS }, () => {})
  }
}

function start(
  cmd: string,
  args: string[],
  cwd: string,
  env: Record<string, string>,
): ChildProcessWithoutNullStreams {
  try {
    return spawn(cmd, args, { cwd, env, detached: true, stdio: 'pipe' })
  } catch (error) {
    throw new TessaryError(`The playground couldn’t start: ${(error as Error).message}`, {
      status: 500,
    })
  }
}
