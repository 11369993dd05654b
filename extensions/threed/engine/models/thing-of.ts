import type { NewThing } from '#packages/contracts'
import type { ThreedModel } from '../types/model.ts'

/** A model as other apps know it. */
export function thingOf({ id, name }: Pick<ThreedModel, 'id' | 'name'>) {
  return {
    id: `threed:${id}`,
    app: 'threed',
    kind: 'file',
    title: name,
    open: `#/threed/${id}`,
    from: { app: 'threed', label: 'Made in 3D' },
  } satisfies NewThing
}
