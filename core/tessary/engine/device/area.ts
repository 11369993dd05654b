import { forgetNumbers, saveNumbers } from '../frames/numbers.ts'
import { forgetHeads } from '../list/read-again.ts'
import { removeFile } from '../own-file.ts'
import type { Area } from '../types/areas.ts'
import { callerOf } from './caller.ts'
import { island } from './island.ts'
import { forgetSecret } from './key.ts'

/** What all other areas rest on: this device with its keys, its person and their list of devices. */
export const device: Area = {
  routes(door, n) {
    door.get('/tessary/island', async (c) => c.json(await island(n, callerOf(c))))
  },
  start: (n) => () => saveNumbers(n),
  async forget(n) {
    n.presence.clear()
    n.friendsOn.clear()
    n.off.clear()
    n.sessions?.forgetAll()
    forgetNumbers(n)
    forgetHeads(n)
    // The person goes first: a handle without its list could never be left.
    for (const key of ['person', 'trusted', 'computers', 'unsigned', 'chain', 'device']) {
      removeFile(n, `${key}.json`)
    }
    const files = n.h.files.own()
    for (const { name } of files.list()) if (isDamagedCopy(name)) files.remove(name)
    await forgetSecret(n)
  },
}

/** Damaged files were copied aside, friends and invites too. */
function isDamagedCopy(name: string) {
  return /\.damaged-\d+$/.test(name)
}
