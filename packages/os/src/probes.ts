import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { cleanEnv } from './program-env.ts'

/*
 * Short looks at the system. None throws: a program that fails and a file that can’t be read
 * give null.
 */

const WAIT_MS = 2_000
const MOST_OUTPUT = 32 * 1024 * 1024

/** Blocks until the program has ended, at most `waitMs`. */
export function runProbe(program: string, args: string[], waitMs = WAIT_MS): string | null {
  const ended = spawnSync(program, args, {
    env: cleanEnv(),
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'ignore'],
    timeout: waitMs,
    killSignal: 'SIGKILL',
    maxBuffer: MOST_OUTPUT,
    windowsHide: true,
  })
  return ended.status === 0 && !ended.error ? ended.stdout : null
}

export function readProbe(file: string): string | null {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return null
  }
}

/** A name read from the system, fit for one line. */
export function nameLine(text: string): string {
  return [...text.replace(/\s+/g, ' ').trim()].slice(0, 64).join('')
}
