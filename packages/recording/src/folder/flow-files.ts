import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type {
  FlowHead,
  HelperEvent,
  HelperTurn,
  HelperTurnHead,
  RecordedCall,
} from '../types/index.ts'
import { CALLS, HEAD, HELPERS } from './entries.ts'

const TURN = new RegExp(`^${HELPERS}/\\d+\\.jsonl$`)

export function readFlow(dir: string): FlowHead {
  return JSON.parse(readFileSync(join(dir, HEAD), 'utf8'))
}

export function writeFlow(dir: string, head: FlowHead): void {
  writeFileSync(join(dir, HEAD), `${JSON.stringify(head, null, 2)}\n`)
}

/** None when the file is missing. */
export function readCalls(dir: string): RecordedCall[] {
  const file = join(dir, CALLS)
  return existsSync(file) ? linesOf(file).map((line) => JSON.parse(line)) : []
}

export function writeCalls(dir: string, calls: RecordedCall[]): void {
  writeLines(join(dir, CALLS), calls)
}

/** `name` as an answer has it: "helpers/3.jsonl". */
export function readTurn(dir: string, name: string): HelperTurn {
  const [head = '', ...events] = linesOf(turnFile(dir, name))
  return { head: JSON.parse(head), events: events.map((line): HelperEvent => JSON.parse(line)) }
}

/** All that helpers ran, in the order in which it began. */
export function turnHeads(dir: string): { name: string; head: HelperTurnHead }[] {
  const folder = join(dir, HELPERS)
  if (!existsSync(folder)) return []
  const numbers = readdirSync(folder).flatMap((name) => /^(\d+)\.jsonl$/.exec(name)?.[1] ?? [])
  return numbers
    .sort((a, b) => Number(a) - Number(b))
    .map((number) => `${HELPERS}/${number}.jsonl`)
    .map((name) => {
      const text = readFileSync(turnFile(dir, name), 'utf8')
      return { name, head: JSON.parse(text.slice(0, text.indexOf('\n'))) }
    })
}

export function writeTurn(dir: string, name: string, { head, events }: HelperTurn): void {
  const file = turnFile(dir, name)
  mkdirSync(dirname(file), { recursive: true })
  writeLines(file, [head, ...events])
}

/** The name may be somebody else’s word. */
function turnFile(dir: string, name: string): string {
  if (!TURN.test(name)) throw new Error(`No run of a helper is called ${name}.`)
  return join(dir, name)
}

function linesOf(file: string): string[] {
  return readFileSync(file, 'utf8')
    .split('\n')
    .filter((line) => line.trim())
}

function writeLines(file: string, values: unknown[]) {
  writeFileSync(file, values.map((value) => `${JSON.stringify(value)}\n`).join(''))
}
