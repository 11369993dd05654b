import { type ExecFileSyncOptionsWithStringEncoding, execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import type { ProcessProbe } from '../types/state.ts'
import { lab } from './lab.ts'

const GRACE = 3000
const PS_MS = 2000
/** Milliseconds that the kernel has to end a killed process while the engine waits. */
const KILLED_MS = 1000
const LOOK_MS = 50

export const REAL_PROBE: ProcessProbe = {
  alive(pid) {
    if (!isProcess(pid)) return false
    try {
      process.kill(pid, 0)
      return true
    } catch (error) {
      return (error as NodeJS.ErrnoException).code === 'EPERM'
    }
  },
  commandOf: (pid) => factOf(pid, 'command') || null,
  kill(pid, signal) {
    if (!isProcess(pid)) return
    for (const target of [-pid, pid]) {
      try {
        process.kill(target, signal)
        return
      } catch {
        // No group of that id, or it has ended.
      }
    }
  },
}

export function probe(): ProcessProbe {
  return lab().options.probe ?? REAL_PROBE
}

/** Whether the process is there and more than a zombie. */
export function livingNow(pid: number): boolean {
  return probe().alive(pid) && !factOf(pid, 'stat').startsWith('Z')
}

/** Milliseconds that a program has to end after a signal. */
export function grace(): number {
  return lab().options.grace ?? GRACE
}

/**
 * Asks a process and its group to end, then makes them, waiting so many milliseconds between. It holds
 * up the whole engine: for its start and its end alone.
 */
export function endNow(pid: number, graceMs: number) {
  for (const [signal, waitMs] of [
    ['SIGINT', graceMs],
    ['SIGTERM', graceMs],
    ['SIGKILL', KILLED_MS],
  ] as const) {
    if (!livingNow(pid)) return
    probe().kill(pid, signal)
    for (let waited = 0; waited < waitMs && livingNow(pid); waited += LOOK_MS) sleepSync(LOOK_MS)
  }
}

/** Holds up the whole engine. */
export function sleepSync(ms: number) {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)
}

/** 0 and 1 stand for whole groups of processes, and the engine never signals itself. */
function isProcess(pid: number) {
  return Number.isInteger(pid) && pid > 1 && pid !== process.pid
}

/** Empty for a process that isn’t there. A bare Linux has no `ps`. */
function factOf(pid: number, fact: 'command' | 'stat'): string {
  try {
    if (process.platform === 'linux') return factOnLinux(pid, fact)
    const options: ExecFileSyncOptionsWithStringEncoding = {
      encoding: 'utf8',
      timeout: PS_MS,
      stdio: ['ignore', 'pipe', 'ignore'],
    }
    return execFileSync('ps', ['-ww', '-o', `${fact}=`, '-p', String(pid)], options).trim()
  } catch {
    return ''
  }
}

function factOnLinux(pid: number, fact: 'command' | 'stat') {
  if (fact === 'command') {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8').replaceAll('\0', ' ').trim()
  }
  // "12 (a name) S 1 …": the name may hold anything.
  return readFileSync(`/proc/${pid}/stat`, 'utf8').replace(/^.*\) /s, '')
}
