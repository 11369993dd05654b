import { missing, TessaryError } from '#packages/contracts'
import type { ChangedModel } from '../models/keep-version.ts'
import { threed } from '../models/threed.ts'
import { addVersion } from './add-version.ts'
import { modelToChange } from './model-to-change.ts'

/** Brings an earlier version back, as the newest. */
export async function goBack(id: string, n: number): Promise<ChangedModel> {
  const model = modelToChange(id)
  const earlier = model.versions.find((version) => version.n === n)
  if (!earlier) throw missing('There is no such version.')
  if (n === model.current) throw new TessaryError(`v${n} is the one in use.`, { status: 409 })
  const glb = threed().files.readBytes(`${model.folder}/v${n}.glb`)
  if (!glb) throw new TessaryError(`v${n} isn’t there any more.`, { status: 409 })

  const { secs: _, photo: __, ...same } = earlier
  return addVersion(model.id, glb, {
    ...same,
    cost: 0,
    change: 'back',
    of: n,
    line: `Back to v${n}`,
  })
}
