import type { ThreedModel } from '../types/model.ts'

/** The page that draws the version in use; undefined while there is none. */
export function viewOf({ id, current }: ThreedModel): string | undefined {
  return current ? `/threed/view/${id}?v=${current}` : undefined
}
