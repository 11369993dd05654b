/*
 * Reads one model from the Hub in a single request and turns the answer into a one-line summary
 * and a trimmed record.
 */
import { present } from '#packages/contracts'
import { HUB, HUB_API } from '../client/addresses.ts'
import { client } from '../client/index.ts'
import type { HubItem } from './item.ts'

const MOST_FILES = 40

interface HubModel extends HubItem {
  library_name?: string
  cardData?: { license?: string }
  /** False, or how one gets in. */
  gated?: boolean | string
  siblings?: { rfilename: string }[]
}

export async function readModel(name: string) {
  const model = await client.hub<HubModel>(`${HUB_API}/models/${name}`, `The model ${name}`)
  // The Hub may leave these out: counts then read 0, and the file list is empty instead of failing
  // at `slice`. The task has no default, so the summary drops it.
  const { id, pipeline_tag: task, downloads = 0, likes = 0, siblings = [] } = model
  return {
    summary: `${id}${task ? `, ${task}` : ''}: ${downloads} downloads`,
    data: present({
      name: id,
      task,
      library: model.library_name,
      license: model.cardData?.license,
      downloads,
      likes,
      gated: Boolean(model.gated),
      files: siblings.slice(0, MOST_FILES).map(({ rfilename }) => rfilename),
      link: `${HUB}/${id}`,
    }),
  }
}
