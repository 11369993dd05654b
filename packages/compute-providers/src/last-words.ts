import { parseJson, TessaryError } from '#packages/contracts'
import type { RunResult } from './types.ts'

/** Last lines that tell nothing: where to read more, or that what stands above it failed. */
const EMPTY_WORDS = /^(See|Run) '.* --help'|^Error: failed to start containers: /
const LONGEST = 300
/** They are looked for in so many letters at the end of an output. */
const END = 20_000

/** What a program said last: the end of each line on a failure. */
export function lastWords({ code, stdout, stderr }: RunResult): string {
  const lines = [...linesOf(stdout), ...linesOf(stderr)]
  const last = lines.findLast((line) => !EMPTY_WORDS.test(line)) ?? lines.at(-1)
  return last ?? `it ended with ${code} and no word`
}

/** What couldn’t be done, and what the program that failed said of it. */
export function failure(line: string, result: RunResult): TessaryError {
  return new TessaryError(`${line}: ${lastWords(result)}`, { status: 502 })
}

/** A line as people read it: short, without colours, and only the message of a program’s log line. */
export function plainLine(line: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: colours begin with one
  const plain = line.replace(/\u001b\[[\d;]*[A-Za-z]/g, '').trim()
  // What Colima and Lima print: time="…" level=info msg="starting colima"
  const message = /^time=.* msg=("(?:[^"\\]|\\.)*"|\S+)/.exec(plain)?.[1]
  const words = message === undefined ? plain : String(parseJson(message) ?? message)
  return words.slice(0, LONGEST)
}

function linesOf(output: string) {
  return output
    .slice(-END)
    .split(/[\r\n]+/)
    .map(plainLine)
    .filter(Boolean)
}
