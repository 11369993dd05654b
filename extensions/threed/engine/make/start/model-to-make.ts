import { TessaryError } from '#packages/contracts'
import { mustModel } from '../../models/records.ts'
import type { ThreedModel } from '../../types/model.ts'

/** A model that may be made again: it isn’t being made. Throws 404 and 409. */
export function modelToMake(id: string): ThreedModel {
  const model = mustModel(id)
  if (model.state !== 'making') return model
  throw new TessaryError(`“${model.name}” is being made already.`, { status: 409 })
}
