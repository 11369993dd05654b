import { freeNameOf, slugOf, titleFrom, withSession } from '#packages/programs'
import { makeId } from '#packages/store'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { host } from '../host.ts'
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
  const opened = withSession(host(), record)
  changedAutomation(id)
  return opened
}
