import { notBuilt } from '../not-built.ts'
import type { FlowHead, HelperTurn, RecordedCall } from '../types/index.ts'

export function readFlow(dir: string): FlowHead {
  return notBuilt('readFlow', dir)
}

export function writeFlow(dir: string, head: FlowHead): void {
  notBuilt('writeFlow', dir, head)
}

/** None when the file is missing. */
export function readCalls(dir: string): RecordedCall[] {
  return notBuilt('readCalls', dir)
}

export function writeCalls(dir: string, calls: RecordedCall[]): void {
  notBuilt('writeCalls', dir, calls)
}

/** `name` as an answer has it: "helpers/3.jsonl". */
export function readTurn(dir: string, name: string): HelperTurn {
  return notBuilt('readTurn', dir, name)
}

export function writeTurn(dir: string, name: string, turn: HelperTurn): void {
  notBuilt('writeTurn', dir, name, turn)
}
