import type { Problem } from '#packages/contracts'
import { dropProgress } from '../records/progress.ts'
import { changed, downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'
import { scratchOf } from './saved-files.ts'

/** Ends a download and the run that waits for it; `more` is what its record has of it. */
export function endDownload(
  { id, run }: DownloadRecord,
  state: 'done' | 'failed',
  more: Partial<DownloadRecord> & { error?: Problem },
) {
  const { e, rows } = downloads()
  const stored = rows.get(id)
  const put = () => stored && rows.put({ ...stored, ...more, state })
  dropProgress(id)
  try {
    put()
  } catch {
    // The disk is full: without the partial files there is room for the record.
    e.store.temp.drop(scratchOf(id))
    put()
  } finally {
    const current = e.runs.get(run)
    if (current && !e.runs.isEnded(current)) {
      if (state === 'done') e.runs.end(run, 'worked')
      else e.runs.end(run, 'failed', { error: more.error })
    }
    e.events.emit({ kind: 'signals' })
    changed('downloads', id)
  }
}
