import { present } from '#packages/contracts'
import { freeNameOf, slugOf, titleFrom } from '#packages/programs'
import { makeId } from '#packages/store'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { changedAutomation } from './gate.ts'
import { folders, putRecord } from './records.ts'

/** A new automation from the person’s words: off, without a program yet. */
export function makeAutomation(want: string): InboxAutomation {
  const id = makeId('au')
  const record = putRecord({
    id,
    name: freeNameOf(slugOf(want), (name) => folders().exists(name)),
    title: titleFrom(want),
    about: '',
    made: inbox().e.store.now(),
    trigger: null,
    approved: null,
    values: {},
    paused: true,
    changes: 0,
  })
  const opened = withSession(record)
  changedAutomation(id)
  return opened
}

/** The automation with its maker’s session open, which may have been cleared away. */
export function withSession(record: InboxAutomation): InboxAutomation {
  const { sessions } = inbox().e
  const session = record.session ?? `inbox-auto-${record.id}`
  if (!sessions.get(session)) {
    const title = record.title.slice(0, 80)
    sessions.open(session, present({ app: 'inbox', kind: 'automation', title }))
  }
  return record.session ? record : putRecord({ ...record, session })
}
