import { mockMode } from '#packages/models'
import { threed } from '../models/threed.ts'
import { noteAccount } from './memory.ts'

export const NOT_CONNECTED = 'Runware isn’t connected. Add its key in Settings › Accounts.'

/** Nobody reads it: the played maker answers. */
const PLAYED_KEY = 'played'

/** The person’s Runware key; none when it isn’t there or can’t be read. */
export async function runwareKeyNow(): Promise<string | undefined> {
  if (mockMode()) return PLAYED_KEY
  const key = await threed()
    .e.models.keys.get('runware')
    .catch(() => undefined)
  if (key) noteAccount(key)
  return key
}
