import { wayOf } from '../models/words.ts'
import type { ModelVersion, ThreedModel } from '../types/model.ts'

/** How the version in use was first made, which its changes copy. */
export function originOf({
  current,
  versions,
  from,
}: ThreedModel): Pick<ModelVersion, 'from' | 'way'> {
  const version = versions.find(({ n }) => n === current)
  return version ? { from: version.from, way: version.way } : { from: wayOf(from), way: from.way }
}
