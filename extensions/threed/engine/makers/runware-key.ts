import { mockMode, pause } from '#packages/models'
import { SealedElsewhere } from '#packages/store'
import { threed } from '../models/threed.ts'
import { noteAccount } from './memory.ts'
import { pollMs } from './poll-ms.ts'

export const NOT_CONNECTED = 'Runware isn’t connected. Add its key in Settings › Accounts.'

/** Nobody reads it: the played maker answers. */
const PLAYED_KEY = 'played'

/** Each look at a locked keychain may ask the person for their password. */
const POLLS_BETWEEN_LOOKS = 10

/** The person’s Runware key; none when it isn’t there or can’t be read. */
export async function runwareKeyNow(): Promise<string | undefined> {
  if (mockMode()) return PLAYED_KEY
  const key = await threed()
    .e.models.keys.get('runware')
    .catch(() => undefined)
  if (key) noteAccount(key)
  return key
}

/**
 * The key for a make that is paid for: while the keychain is locked, as after a start of the computer, it
 * waits. None when there is none any more.
 */
export async function runwareKeyOnceRead(signal: AbortSignal): Promise<string | undefined> {
  for (let looks = 1; !mockMode() && (await isKeyLocked()); looks++) {
    if (looks === 1) threed().e.log('threed: a make waits until the Runware key can be read')
    await pause(POLLS_BETWEEN_LOOKS * pollMs(), signal)
  }
  return runwareKeyNow()
}

/** Only its source tells a missing key from one that can’t be read now. */
async function isKeyLocked(): Promise<boolean> {
  try {
    await threed().e.models.keys.source('runware')
    return false
  } catch (error) {
    return !(error instanceof SealedElsewhere)
  }
}
