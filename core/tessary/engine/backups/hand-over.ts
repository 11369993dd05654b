import { basename, dirname, isAbsolute } from 'node:path'
import { isRecord, present } from '#packages/contracts'
import { BACKUP_EXT, isBackupKey } from '#packages/contracts/tessary-crypto.ts'
import { ownOthers, personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { send } from '../frames/send.ts'
import type { Sender } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { forgetKey, keepKey, keptBackupKey } from './key.ts'
import { changeRecord, computersOwed, newestNumber, recordOf } from './records.ts'

/*
 * A computer that signs another one in hands it the backup’s key, and says where its last backup
 * lies. It does so again and again until the other one answers.
 */

export async function handOver(n: FeatureState, computer: string) {
  const owed = computersOwed(n)
  if (!owed.includes(computer)) changeRecord(n, { owed: [...owed, computer] })
  await backupOwed(n, computer)
}

/** Hands over what is owed: to that computer, or to all. */
export async function backupOwed(n: FeatureState, only?: string) {
  const computers = () =>
    ownOthers(n).filter(
      ({ id, kind }) =>
        kind === 'mac' && computersOwed(n).includes(id) && (only === undefined || id === only),
    )
  if (computers().length === 0) return
  // A key that can’t be read now counts as none, like one that isn’t there.
  const key = await keptBackupKey(n).catch(() => undefined)
  const { place, last } = recordOf(n)
  const lastBackup = last && { at: last.at, place: dirname(last.file), file: basename(last.file) }
  const body = present({ key, n: last?.n ?? 0, ...(lastBackup ?? { place }) })
  // Whoever was taken off the list meanwhile gets none.
  for (const computer of computers()) {
    if (send(n, computer, 'backup', body)) log(n, 'your backup’s key went to the new Mac')
  }
}

/** Takes the answer of a new computer, or on one what the other hands over. */
export async function handedIn(n: FeatureState, { device }: Sender, body: unknown) {
  if (!isRecord(body)) return
  if (body.got === true) {
    if (!computersOwed(n).includes(device.id)) return
    changeRecord(n, { owed: computersOwed(n).filter((id) => id !== device.id) })
    log(n, 'the new Mac has your backup’s key')
    changed(n)
    return
  }
  const { key } = body
  if (!Number.isSafeInteger(body.n) || Number(body.n) < 0) return
  if (key !== undefined && !isBackupKey(key)) return

  const { last, restored, handed } = recordOf(n)
  if (!last && !restored && !handed) {
    if (key) await keepKey(n, key)
    // The handle may be forgotten meanwhile, and the key with it.
    if (!personOf(n)) return forgetKey(n)
    takeHanded(n, device.id, { ...body, n: Number(body.n) }, key !== undefined)
  }
  send(n, device, 'backup', { got: true })
}

function takeHanded(
  n: FeatureState,
  from: string,
  { n: number, at, place, file }: { n: number; at?: unknown; place?: unknown; file?: unknown },
  key: boolean,
) {
  const handed = present({
    from,
    n: number,
    at: Number.isSafeInteger(at) ? Number(at) : undefined,
    place: typeof place === 'string' && isAbsolute(place) ? place : undefined,
    file: isBackupName(file) ? file : undefined,
    got: n.sw.now(),
    key,
  })
  changeRecord(n, { handed, newest: Math.max(number, newestNumber(recordOf(n))) })
  log(
    n,
    key
      ? 'your backup’s key came from the Mac that signed this one in'
      : 'the Mac that signed this one in has made no backup yet',
  )
  changed(n)
}

/** The other computer may name its folders in another way. */
function isBackupName(file: unknown): file is string {
  return typeof file === 'string' && !/[/\\]/.test(file) && file.endsWith(`.${BACKUP_EXT}`)
}
