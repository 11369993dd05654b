import { missing } from '#packages/contracts'
import { trialsEnded } from '../edits/trials.ts'
import type { DrawCard } from '../life/draw-order.ts'
import { pickOption } from '../life/options.ts'
import { projectOf } from '../store/references.ts'
import { projectsAll } from '../store/rows.ts'
import { versionCard } from './answers.ts'

/** Makes an option the design’s next version. The option may name its design: "<design>/<option>". */
export async function pickIn(option: string, project?: string): Promise<DrawCard> {
  const slash = option.lastIndexOf('/')
  const id = option.slice(slash + 1)
  const projectRef = slash > 0 ? option.slice(0, slash) : project
  const owner =
    (projectRef && projectOf(projectRef)) ||
    projectsAll().find(({ options }) => options?.options.some((one) => one.id === id))
  if (!owner) throw missing('That option isn’t here.')
  await trialsEnded(owner.id)
  return versionCard(pickOption(owner, id))
}
