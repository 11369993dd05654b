import { notHereYet } from '../not-here-yet.ts'
import type { Catalogue } from '../types.ts'

/** The services known without a folder, to which connector folders are added. */
export function catalogue(_now: () => number): Catalogue {
  return notHereYet('catalogue')
}
