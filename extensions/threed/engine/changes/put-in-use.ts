import { constants } from 'node:fs'
import { copyFile, rm } from 'node:fs/promises'
import { missing, TessaryError } from '#packages/contracts'
import { Ids } from '#packages/store'
import { drawCard } from '../make/draw-card.ts'
import { putGlb } from '../models/put-glb.ts'
import { changeModel, mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'

/** Puts a version that a model has in use, and adds none. */
export async function putInUse(id: string, n: number): Promise<ThreedModel> {
  const { folder, versions } = mustModel(id)
  const fix = 'Pick another version.'
  if (!versions.some((version) => version.n === n)) throw missing('There is no such version.', fix)

  const { files, closed } = threed()
  const place = files.at(folder)
  const file = `v${n}.glb`
  if (!place.exists(file)) {
    throw new TessaryError(`v${n} isn’t there any more.`, { fix, status: 409 })
  }
  const draft = place.path(`${Ids.hex(4)}.tmp`)
  try {
    await copyFile(place.path(file), draft, constants.COPYFILE_FICLONE)
    closed.throwIfAborted()
    const model = putGlb(place, draft, () =>
      // Its picture shows the version before.
      changeModel(id, () => ({ current: n, card: undefined })),
    )
    drawCard(id)
    return model
  } finally {
    await rm(draft, { force: true })
  }
}
