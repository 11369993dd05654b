import { present } from '#packages/contracts'
import type { AutomationHost, AutomationRecord } from './automation-host.ts'

/** The automation with its maker’s session open, which may have been cleared away. */
export function withSession<Rec extends AutomationRecord>(
  { e, app, put }: Pick<AutomationHost<Rec>, 'e' | 'app' | 'put'>,
  record: Rec,
  { session = record.session ?? `${app}-auto-${record.id}`, parent }: SessionOptions = {},
): Rec {
  if (!e.sessions.get(session)) {
    const title = record.title.slice(0, 80)
    e.sessions.open(session, present({ app, kind: 'automation', title, parent }))
  }
  return record.session === session ? record : put({ ...record, session })
}

interface SessionOptions {
  session?: string
  /** What it belongs to. */
  parent?: string
}
