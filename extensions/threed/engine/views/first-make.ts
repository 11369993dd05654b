import type { ModelVersion, ThreedModel } from '../types/model.ts'

/** Records may be written by hand: versions could name each other in a circle. */
const MOST_STEPS = 1000

export function versionInUse({ versions, current }: ThreedModel): ModelVersion | undefined {
  return versions.find(({ n }) => n === current)
}

/** The version that the one in use was first made as, before all changes. */
export function firstMake(model: ThreedModel): ModelVersion | undefined {
  let version = versionInUse(model)
  for (let step = 0; step < MOST_STEPS && version?.change; step++) {
    const { of } = version
    const before = model.versions.find(({ n }) => n === of)
    if (!before) break
    version = before
  }
  return version
}
