import { FOLLOWS } from '../records/places.ts'
import { changed, downloads } from '../state/downloads.ts'
import { begin, looksEnd } from './look.ts'
import { isScheduled, schedule } from './schedule.ts'

/**
 * Has looks carried out by the jobs `downloads.follow` (on schedule) and `downloads.check` (at once),
 * and schedules again each follow whose job is gone.
 */
export function startFollows() {
  const { e, follows } = downloads()
  const handle = (kind: string) =>
    e.jobs.handle(
      kind,
      (payload) => {
        const { follow, run } = payload as { follow: string; run?: string }
        // The home was copied: the computer that it came from may still look at the same pages.
        return run === undefined && !e.computer.isOwn() ? undefined : begin(follow, run)
      },
      { alongside: true },
    )
  handle('downloads.follow')
  handle('downloads.check')
  for (const follow of follows.all()) {
    if (!follow.paused && !isScheduled(follow.id)) schedule(follow)
  }
}

/** Ends the looks and removes every follow with its folder. */
export async function resetFollows() {
  const { follows, files } = downloads()
  follows.clear()
  await looksEnd()
  files.remove(FOLLOWS)
  changed('follows')
}
