import { downloads } from '../state/downloads.ts'
import { download as carryOut } from './download.ts'
import { type Going, going, kill } from './going.ts'

/**
 * The job `downloads.save`: resolves when the download has ended, well or badly. Whoever asks for one
 * that is going waits for the same end. Never rejects for a download that failed.
 */
export async function work({ download }: { download: string }): Promise<void> {
  const { rows, closed } = downloads()
  const all = going()
  const other = all.get(download)
  if (other) {
    await other.end
    // One that was stopped takes its time to go: a new try begins after it.
    return other.killed && !closed.aborted ? work({ download }) : undefined
  }
  const record = closed.aborted ? undefined : rows.get(download)
  if (record?.state !== 'downloading') return

  const entry: Going = { end: Promise.resolve() }
  all.set(download, entry)
  entry.end = carryOut(record, entry).finally(() => all.delete(download))
  await entry.end
}

/** Ends every download of this engine, and resolves when they have gone. */
export async function killAll(): Promise<void> {
  const all = [...going().values()]
  for (const download of all) kill(download)
  await Promise.allSettled(all.map(({ end }) => end))
}
