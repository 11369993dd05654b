import { type Handback, present, type Task, type ThingRef } from '#packages/contracts'
import type { LabAutomation } from '../../types/automations.ts'
import { automationLink } from '../acting/outlets.ts'
import { talkOf } from './talk.ts'

const NEEDS = 'Your approval in Lab: nothing acts until you approve it and turn it on there.'

/** What a turn leaves for whoever asked for it: what it said and changed, and what it needs. */
export function handbackOf(
  record: LabAutomation,
  { started }: Task,
  { text, cost }: { text: string; cost: number | undefined },
): { handback: Handback; made: ThingRef[] } {
  const { title, approved } = record
  const id = `lab:automation-${record.id}`
  const open = automationLink(record.id)
  const lines = talkOf(record).filter(({ at }) => at >= started)
  const changed = lines.flatMap((line) => {
    if (line.kind === 'change') return line.line
    return line.kind === 'check' ? `Its check, doing nothing: ${line.line}` : []
  })
  const isChanged = lines.some(({ kind }) => kind === 'change')
  const handback: Handback = present({
    things: [{ id, kind: 'flow', title }],
    opens: [{ thing: id, link: open }],
    said: text,
    changed,
    needs: approved === null || isChanged ? NEEDS : undefined,
    cost: cost ?? null,
  })
  return { handback, made: [{ id, app: 'lab', kind: 'flow', title, open }] }
}
