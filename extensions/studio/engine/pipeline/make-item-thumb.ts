import { messageOf } from '#packages/contracts'
import { fileOf } from '../library/file-of.ts'
import { makeThumb, thumbFromPicture } from '../reading/thumb.ts'
import { absOf } from '../state/paths.ts'
import { studio } from '../state/studio.ts'
import type { JobContext } from '../types/job.ts'
import { itemOfJob, saveFacts } from './save-facts.ts'

/** Makes the picture by which the grid shows an item: from the one that came with it, if any. */
export async function makeItemThumb(context: JobContext) {
  const item = itemOfJob(context)
  const { id, kind, picture, seconds } = item
  if (kind !== 'image' && kind !== 'video') return
  try {
    if (!picture || !(await isTaken(picture, id))) {
      await makeThumb(fileOf(item), kind, id, seconds, context)
    }
  } catch (error) {
    // Else a film whose frames can’t be read, as a bought one, would seem to be read in for ever.
    saveFacts(context, item, { error: messageOf(error) })
    throw error
  }
  saveFacts(context, item, { thumb: studio().e.store.now(), error: undefined })
}

/** One that is gone or damaged isn’t. */
function isTaken(picture: string, item: string): Promise<boolean> {
  return thumbFromPicture(absOf(picture), item).then(
    () => true,
    () => false,
  )
}
