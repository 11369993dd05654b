import { fileOf } from '../library/file-of.ts'
import { computeCuts } from '../reading/cuts.ts'
import { detectScenes } from '../reading/scenes.ts'
import { studio } from '../state/studio.ts'
import type { JobContext } from '../types/job.ts'
import { isStillOf, itemOfJob, saveFacts } from './save-facts.ts'

/** Looks for the hard cuts at which a video could be split. */
export async function findHardCuts(context: JobContext) {
  const item = itemOfJob(context)
  const { id, seconds = 0 } = item
  const scores = await detectScenes(fileOf(item), seconds, context)
  if (!isStillOf(context, item)) return

  // The person may have decided meanwhile.
  const { split, parent } = itemOfJob(context)
  studio().scenes.put({ id, scores })
  const cuts = computeCuts(scores, seconds).length
  const isDecided = split === 'split' || split === 'skipped'
  const state = cuts > 0 && !parent ? 'pending' : 'none'
  saveFacts(context, item, { cuts, split: isDecided ? split : state })
}
