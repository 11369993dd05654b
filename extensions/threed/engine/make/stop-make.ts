import { threed } from '../models/threed.ts'

/** Stops what is made of a model in this process. */
export function stopMake(id: string) {
  threed().making.get(id)?.abort(new Error('Stopped'))
}
