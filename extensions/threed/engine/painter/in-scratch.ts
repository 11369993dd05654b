import { Ids } from '#packages/store'
import { threed } from '../models/threed.ts'

/** Lends a folder that goes afterwards. What a crash leaves is removed at a later start. */
export async function inScratch<Result>(
  work: (folder: string) => Promise<Result>,
): Promise<Result> {
  const { e, closed } = threed()
  closed.throwIfAborted()
  const { temp } = e.store
  const name = `threed-${Ids.hex(4)}`
  const drop = () => temp.drop(name)
  // The process ends before the work could.
  closed.addEventListener('abort', drop)
  try {
    return await work(temp.of(name))
  } finally {
    closed.removeEventListener('abort', drop)
    drop()
  }
}
