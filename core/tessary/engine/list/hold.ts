import { type ChainLink, headOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { chainOf, trustedOf, writeChain, writePhones } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { forgetDevice } from '../frames/heard.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Keeps a checked list in the place of the one held, and lets go of who left it. */
export function holdList(n: FeatureState, links: readonly ChainLink[], line: string) {
  const before = headOf(chainOf(n))
  const after = headOf(links)
  writeChain(n, links)
  log(n, line)
  const stayingIds = after?.devices.map(({ id }) => id) ?? []
  const removedIds =
    before?.devices.map(({ id }) => id).filter((id) => !stayingIds.includes(id)) ?? []
  // The list has moved, whatever fails here.
  void background(n, 'letting go of who left the list', () => letGoDevices(n, removedIds))
  changed(n)
  if (after) n.on.listMoved(before, after)
}

/** Devices that are on the person’s list no more are heard and trusted no more. */
export function letGoDevices(n: FeatureState, ids: readonly string[]) {
  for (const id of ids) forgetDevice(n, id)
  const phones = trustedOf(n)
  const staying = phones.filter(({ id }) => !ids.includes(id))
  if (staying.length < phones.length) writePhones(n, staying)
  n.on.letGoCopies(ids)
}
