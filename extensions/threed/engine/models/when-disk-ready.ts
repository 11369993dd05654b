import { messageOf } from '#packages/contracts'
import { pause } from '#packages/models'
import { threed } from './threed.ts'

const AGAIN_MS = 1000
const MOST_WAIT_MS = 30_000
/** What a disk says that is full, breaking off, or not ours to write for now. */
const NOT_NOW = /\b(?:ENOSPC|EDQUOT|EIO|ENXIO|EROFS|EACCES|EPERM)\b|no space left|disk is full/i

/**
 * Writes what is paid for. On a disk that is full, and while that of the work folder is unplugged, it
 * waits and tries again, until the signal ends it.
 */
export async function whenDiskReady<Written>(
  signal: AbortSignal,
  write: () => Written | Promise<Written>,
): Promise<Written> {
  for (let tries = 1; ; tries++) {
    try {
      return await write()
    } catch (error) {
      if (!NOT_NOW.test(messageOf(error)) && isWorkThere()) throw error
      if (tries === 1) threed().e.log('threed: a make waits for its disk', error)
      await pause(Math.min(tries * AGAIN_MS, MOST_WAIT_MS), signal)
    }
  }
}

function isWorkThere(): boolean {
  try {
    threed().e.store.needWork()
    return true
  } catch {
    return false
  }
}
