import { type Handback, present, type Task, type ThingRef } from '#packages/contracts'
import { threadLines } from '#packages/programs'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { automationLink } from '../acting/outlets.ts'

/** What an automation’s id as a thing begins with. */
export const THING = 'inbox:automation-'

/** What a turn leaves for whoever asked for it: what it said and changed, and what it needs now. */
export function handbackOf(
  { id: automation, title, session = '', approved }: InboxAutomation,
  { started }: Task,
  { text, cost }: { text: string; cost: number | undefined },
): { handback: Handback; made: ThingRef[] } {
  const id = `${THING}${automation}`
  const open = automationLink(automation)
  const thing: ThingRef = { id, app: 'inbox', kind: 'flow', title, open }
  const lines = threadLines(inbox().e.sessions.growing(session)).filter(({ at }) => at >= started)
  const changes = lines.flatMap((line) => (line.kind === 'change' ? line.line : []))
  const changed = lines.flatMap((line) => {
    if (line.kind === 'change') return line.line
    return line.kind === 'check' ? `Its try, doing nothing: ${line.line}` : []
  })
  const needs =
    approved === null || changes.length > 0
      ? 'Your approval in Inbox: nothing runs until you approve it and turn it on there.'
      : undefined
  const handback: Handback = present({
    things: [{ id, kind: thing.kind, title }],
    opens: [{ thing: id, link: open }],
    said: text,
    changed,
    needs,
    cost: cost ?? null,
  })
  return { handback, made: [thing] }
}
