import { type AutomationRun, runOf } from '#packages/programs'
import type { LabAutomation } from '../../types/automations.ts'
import { talkOf } from '../maker/talk.ts'
import { folderOf } from '../records/records.ts'

/** The last check of the program as it is written now. */
export function lastCheck(record: LabAutomation): AutomationRun | undefined {
  const talk = talkOf(record)
  const changed = talk.findLast(({ kind }) => kind === 'change')?.at ?? 0
  const check = talk.findLast((line) => line.kind === 'check')
  const run = check && runOf(folderOf(record), check.run)
  return run && run.started >= Math.max(record.made, changed) ? run : undefined
}

/** Whether it was ever checked. */
export function wasChecked(record: LabAutomation): boolean {
  return talkOf(record).some(({ kind }) => kind === 'check')
}
