import { present } from '#packages/contracts'
import { makeId } from '#packages/store'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { changedAutomation } from './gate.ts'
import { folders, putRecord } from './records.ts'

const MOST_TITLE = 48
const MOST_NAME = 48

/** A new automation from the person’s words: off, without a program yet. */
export function makeAutomation(want: string): InboxAutomation {
  const id = makeId('au')
  const record = putRecord({
    id,
    name: freeName(slugOf(want)),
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

/** "When a mail comes from Ann, do …" is when-a-mail-comes-from-ann. */
function slugOf(want: string): string {
  const words = want.trim().split(/\s+/).slice(0, 6).join(' ')
  const slug = words
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  return slug.slice(0, MOST_NAME).replace(/-$/, '') || 'automation'
}

function freeName(slug: string): string {
  let name = slug
  for (let next = 2; folders().exists(name); next++) name = `${slug}-${next}`
  return name
}

function titleFrom(want: string): string {
  const words = want
    .trim()
    .replace(/\s+/g, ' ')
    .replace(/[.!?]+$/, '')
  const whole = words.length <= MOST_TITLE
  const title = whole ? words : `${words.slice(0, MOST_TITLE - 1).replace(/\s+\S*$/, '')}…`
  return title ? title.charAt(0).toUpperCase() + title.slice(1) : 'An automation'
}
