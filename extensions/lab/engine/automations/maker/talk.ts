import { ordered, type ThreadLine, threadLines } from '#packages/programs'
import { lab } from '../../state/lab.ts'
import type { LabAutomation } from '../../types/automations.ts'

/** The talk with its maker, and what was changed, checked and approved. */
export function talkOf({ session }: Pick<LabAutomation, 'session'>): ThreadLine[] {
  return session ? ordered(threadLines(lab().e.sessions.growing(session))) : []
}
