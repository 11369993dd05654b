import { present } from '#packages/contracts'
import type { Source, SourceHead } from '#packages/spaces'
import type { SourceView } from '../types.ts'

const SHOWN_STATE: Record<Source['state'], SourceView['state']> = {
  waiting: 'waiting',
  new: 'reading',
  reading: 'reading',
  read: 'ready',
  failed: 'failed',
}

/** A source as the app shows it; `account` is the one that it is read through. */
export function sourceView(source: SourceHead, account?: string): SourceView {
  const { id, kind, ref, title, line, at, refreshedAt, state, error, by } = source
  return present<SourceView>({
    id,
    kind,
    address: ref,
    account,
    title: title || ref,
    line,
    at,
    read: refreshedAt,
    state: SHOWN_STATE[state],
    error,
    by,
  })
}
