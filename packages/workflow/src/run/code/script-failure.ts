import type { RunResult } from '#packages/sandbox'
import type { ScriptAsk, ScriptWhere } from '../types.ts'
import { STOPPED } from '../under-way.ts'

/** What runtimes say when a connection is refused, or no name can be looked up. */
const OF_NETWORK = [
  'getaddrinfo',
  'ENOTFOUND',
  'EAI_',
  'Name or service not known',
  'nodename nor servname',
  'connect EPERM',
  'connect EACCES',
  "syscall: 'connect'",
  'URLError',
  'socket.',
  'ConnectionError',
  'NewConnectionError',
  'fetch failed',
]

const OF_WALL = ['Operation not permitted', 'PermissionError', 'EPERM', 'EACCES']

const MOST_LINES = 6
/** Of each line: some programs print all their data in one. */
const MOST_CHARS = 1000

/** Why a script didn’t end well, with what it said last. */
export function scriptFailure(
  result: RunResult,
  { network }: ScriptAsk,
  { check, timeoutMs }: Pick<ScriptWhere, 'check'> & { timeoutMs: number },
): string {
  if (result.stopped) return STOPPED
  if (result.timedOut) {
    const minutes = Math.max(1, Math.floor(timeoutMs / 60_000))
    return `the script ran past its ${minutes} minutes and was stopped`
  }
  const words = lastWords(result)
  return `${leadOf(words, check, network)}:\n${words}`
}

/** What a program said before it failed: its last lines without stack frames. */
export function lastWords({ err, out, code }: RunResult): string {
  const wordsIn = (text: string) =>
    text
      .split('\n')
      .filter((line) => line.trim() !== '' && !/^\s+at\s|^Node\.js v\d/.test(line))
      .slice(-MOST_LINES)
      .map((line) => line.slice(0, MOST_CHARS))
      .join('\n')
  const ended = code === null ? 'it was ended from outside' : `it ended with code ${code}`
  return wordsIn(err) || wordsIn(out) || ended
}

function leadOf(said: string, check: boolean, network: boolean): string {
  const holdsAny = (words: readonly string[]) => words.some((word) => said.includes(word))
  if (holdsAny(OF_NETWORK) && (check || !network)) {
    const why = check
      ? 'which a check run holds back (a run for real may, with network: true)'
      : 'which it may only do with network: true'
    return `the script tried to reach the internet, ${why}`
  }
  return holdsAny(OF_WALL)
    ? "the script tried to write outside the automation's files/, which the sandbox refused"
    : 'the script stopped with an error'
}
