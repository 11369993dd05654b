import { join } from 'node:path'
import { endNow, grace, probe } from '../state/processes.ts'
import type { RunRecord } from '../types/runs.ts'

/**
 * Ends the program of a run that another engine left, while this one waits; tells whether there was one.
 * Its number may be another program’s by now, which is left alone.
 */
export function endLeftProgram(record: RunRecord, cache: string): boolean {
  const { pid = 0 } = record
  if (!Number.isInteger(pid) || pid <= 1 || pid === process.pid || !probe().alive(pid)) return false
  if (!isProgramOf(record, probe().commandOf(pid) ?? '', cache)) return false
  endNow(pid, grace())
  return true
}

function isProgramOf({ kind, file }: RunRecord, command: string, cache: string): boolean {
  const isBench =
    command.includes(join(cache, 'bench', 'run.py')) || /(^|[\s/])run\.py(\s|$)/.test(command)
  if (!isBench) return false
  if (kind === 'snippet') return / -c( |$)/.test(command)
  return kind === 'file' && (file === undefined || command.includes(file))
}
