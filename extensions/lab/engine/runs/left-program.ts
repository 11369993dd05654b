import { join } from 'node:path'
import { grace, livingNow, probe, sleepSync } from '../state/processes.ts'
import type { RunRecord } from '../types/runs.ts'

const KILLED_MS = 1000
const LOOK_MS = 50

/**
 * Ends the program of a run that another engine left, while this one waits; tells whether there was one.
 * Its number may be another program’s by now, which is left alone.
 */
export function endLeftProgram(record: RunRecord, cache: string): boolean {
  const { pid = 0 } = record
  if (!Number.isInteger(pid) || pid <= 1 || pid === process.pid || !probe().alive(pid)) return false
  if (!isProgramOf(record, probe().commandOf(pid) ?? '', cache)) return false
  for (const [signal, waitMs] of [
    ['SIGINT', grace()],
    ['SIGTERM', grace()],
    ['SIGKILL', KILLED_MS],
  ] as const) {
    if (!livingNow(pid)) break
    probe().kill(pid, signal)
    for (let waited = 0; waited < waitMs && livingNow(pid); waited += LOOK_MS) sleepSync(LOOK_MS)
  }
  return true
}

function isProgramOf({ kind, file }: RunRecord, command: string, cache: string): boolean {
  const isBench =
    command.includes(join(cache, 'bench', 'run.py')) || /(^|[\s/])run\.py(\s|$)/.test(command)
  if (!isBench) return false
  if (kind === 'snippet') return / -c( |$)/.test(command)
  return kind === 'file' && (file === undefined || command.includes(file))
}
