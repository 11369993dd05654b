import { isAbsolute } from 'node:path'
import { isRecord } from '#packages/contracts'
import {
  type DevicePublic,
  type DeviceSecret,
  type KeyFile,
  openKeyFile,
  publicOf,
  readKeyFile,
} from '#packages/contracts/tessary-crypto.ts'
import { startOfFile } from '../backups/picked-files.ts'
import { RECOVERY_SAYS } from './says.ts'

/** A recovery file is far smaller: whatever is bigger is another file. */
const MOST_BYTES = 64 * 1024

export interface RecoveryKey {
  handle: string
  secret: DeviceSecret
  device: DevicePublic
}

/** Opens a recovery file that the person picked. Both values come from outside. */
export async function openedFile(path: unknown, phrase: unknown): Promise<RecoveryKey> {
  const file = await keyFileAt(path)
  if (file?.kind !== 'recovery') throw RECOVERY_SAYS.notAFile()
  const opened = await openKeyFile(file, typeof phrase === 'string' ? phrase : '')
  const key = opened.ok && keyIn(opened.plain)
  if (!key) throw RECOVERY_SAYS.phrase()
  return { handle: file.handle, ...key }
}

async function keyFileAt(path: unknown): Promise<KeyFile | undefined> {
  if (typeof path !== 'string' || !isAbsolute(path)) return undefined
  const start = await startOfFile(path, MOST_BYTES).catch(() => undefined)
  return start && start.size <= MOST_BYTES ? readKeyFile(start.bytes.toString()) : undefined
}

function keyIn(plain: unknown): Pick<RecoveryKey, 'secret' | 'device'> | undefined {
  const secret = isRecord(plain) ? plain.secret : undefined
  if (!isRecord(secret)) return undefined
  const { sign, seal } = secret
  if (typeof sign !== 'string' || typeof seal !== 'string') return undefined
  try {
    return { secret: { sign, seal }, device: publicOf({ sign, seal }) }
  } catch {
    return undefined
  }
}
