import { notHereYet } from '../not-here-yet.ts'
import type { ModelPage } from '../types.ts'

/** Of a model id, a run id or a name; undefined when the library has none. */
export async function pageView(_said: string): Promise<ModelPage | undefined> {
  return notHereYet('pageView')
}
