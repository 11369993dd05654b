import { fileOf } from '../library/file-of.ts'
import { makeProxy } from '../reading/proxy.ts'
import { studio } from '../state/studio.ts'
import type { JobContext } from '../types/job.ts'
import { itemOfJob, saveFacts } from './save-facts.ts'

/** Makes the small silent loop by which the window shows a video. */
export async function makeLoop(context: JobContext) {
  const item = itemOfJob(context)
  await makeProxy(fileOf(item), item.id, item.seconds, context)
  saveFacts(context, item, { proxy: studio().e.store.now() })
}
