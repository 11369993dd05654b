import { badInput, TessaryError } from '#packages/contracts'
import { personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import { listed } from '../list/change.ts'
import { refetch } from '../list/refetch.ts'
import { serial } from '../list/serial.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { openedFile } from './recovery-file.ts'
import { newestKey } from './recovery-view.ts'
import { RECOVERY_SAYS } from './says.ts'
import { listWith, signByFile } from './sign-by-file.ts'

/**
 * Takes any device off this home’s list with the recovery file: older ones, this computer too. With
 * `own` an earlier file takes its own key off, whose id nobody sees: from then on it opens nothing.
 */
export async function removeByRecovery(
  n: FeatureState,
  { path, phrase, id, own }: { path: unknown; phrase: unknown; id: unknown; own?: unknown },
) {
  const handle = personOf(n)?.handle
  if (!handle) {
    throw new TessaryError('Your recovery file takes a device off once this home has a handle.', {
      status: 403,
    })
  }
  if (own !== true && typeof id !== 'string') throw badInput('Which device?')
  const key = await openedFile(path, phrase)
  if (key.handle !== handle) {
    throw badInput(`This recovery file is @${key.handle}’s, not @${handle}’s.`)
  }
  const list = await listWith(n, key)
  const devices = listed(list.head)
  const removedId = own === true ? key.device.id : id
  // The newest often lies at the path that one remembers: the good file would go for the old one.
  if (own === true && removedId === newestKey(devices)?.id) throw RECOVERY_SAYS.newest()
  const staying = devices.filter((device) => device.id !== removedId)
  if (staying.length === devices.length) throw badInput('That device isn’t on your list.')

  const { length } = await signByFile(n, key, list, staying)
  await serial(n, () => refetch(n))
  log(n, `your recovery file took a device off your list at v${length}`)
  reconcile(n)
  changed(n)
}
