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
import { readLines, writeLines } from './json-lines.ts'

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
  return existsSync(file) ? ([...readLines(file)] as RecordedCall[]) : []
}

export function writeCalls(dir: string, calls: RecordedCall[]): void {
  writeLines(join(dir, CALLS), calls)
}

/** `name` as an answer has it: "helpers/3.jsonl". */
export function readTurn(dir: string, name: string): HelperTurn {
  const [head, ...events] = readLines(turnFile(dir, name))
  return { head: head as HelperTurnHead, events: events as HelperEvent[] }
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
      const [head] = readLines(turnFile(dir, name))
      return { name, head: head as HelperTurnHead }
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
