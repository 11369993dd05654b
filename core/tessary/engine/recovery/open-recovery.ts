import { ensureDevice } from '../device/key.ts'
import { personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { howMany } from '../how-many.ts'
import { takeHandle } from '../joining/take-handle.ts'
import { reconcile } from '../link/reconcile.ts'
import { listed } from '../list/change.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { openedFile } from './recovery-file.ts'
import { RECOVERY_SAYS } from './says.ts'
import { listWith, signByFile } from './sign-by-file.ts'

/** Signs this computer into the handle of a recovery file, and takes lost devices off its list. */
export async function openRecovery(
  n: FeatureState,
  { path, phrase, remove }: { path: unknown; phrase: unknown; remove?: unknown },
) {
  needNoHandle(n)
  const key = await openedFile(path, phrase)
  const { device } = await ensureDevice(n)
  const list = await listWith(n, key)

  const removedIds = Array.isArray(remove) ? remove.filter((id) => typeof id === 'string') : []
  const stays = [key.device.id, device.id]
  const devices = listed(list.head).filter(
    ({ id }) => stays.includes(id) || !removedIds.includes(id),
  )
  if (!devices.some(({ id }) => id === device.id)) {
    const { id, signPub, sealPub } = device
    devices.push({ id, signPub, sealPub, kind: 'mac' })
  }
  // A joining may have brought the home a handle meanwhile.
  needNoHandle(n)
  const links = await signByFile(n, key, list, devices)
  needNoHandle(n)

  takeHandle(n, key.handle, links)
  const devicesOff = howMany(removedIds.length, 'device')
  const off = removedIds.length > 0 ? `, ${devicesOff} taken off with it` : ''
  log(n, `signed in by your recovery file as v${links.length}${off}`)
  reconcile(n)
  changed(n)
}

function needNoHandle(n: FeatureState) {
  const handle = personOf(n)?.handle
  if (handle) throw RECOVERY_SAYS.someone(handle)
}
