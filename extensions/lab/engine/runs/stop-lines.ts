import { platformWords } from '#packages/os'
import type { RunRecord, StopWhy } from '../types/runs.ts'

/** Why a run was stopped, as its record has it. */
export function stoppedBy(why: StopWhy): NonNullable<RunRecord['stopped']> {
  const lines: Record<StopWhy, string> = {
    stop: 'Stopped',
    quit: 'Stopped when The Tessary quit',
    closed: 'Stopped when the experiment was closed',
    memory: `Stopped to free memory for this ${platformWords().computer}`,
    restart: 'Stopped when Python restarted',
  }
  return { why, line: lines[why] }
}
