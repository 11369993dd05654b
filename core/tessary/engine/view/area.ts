import { headOf, isEnded } from '#packages/contracts/tessary-crypto.ts'
import { clockWarning } from '../device/clock.ts'
import { ensureDevice, keyIsMissing, secretOf } from '../device/key.ts'
import { chainOf, deviceOf, personOf } from '../device/records.ts'
import { originOf, settingsOf } from '../device/settings.ts'
import type { Area } from '../types/areas.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { devicesView } from './devices.ts'
import { presses } from './press.ts'
import { changeSettings } from './settings.ts'

/** What the window shows of this home and its devices, and the app’s settings. */
export const shown: Area = {
  routes(door, n) {
    door.get('/tessary', async (c) => {
      if (c.req.query('look') !== '1' && !deviceOf(n)) await ensureDevice(n)
      return c.json(n.on.view())
    })
    const press = presses(door, n)
    press('/tessary/settings', (body) => changeSettings(n, body))
    press('/tessary/key/look', async () => void (await secretOf(n)))
  },
  view: (n) => {
    const { awake = false, receipts = true } = settingsOf(n)
    const person = personOf(n)
    return {
      handle: person?.handle ?? null,
      ...devicesView(n),
      awake,
      connected: n.link?.isOpen() === true,
      origin: originOf(n),
      chain: chainView(n),
      receipts,
      key: person && keyIsMissing(n) ? 'missing' : undefined,
      deleted: (person && isEnded(chainOf(n))) || undefined,
      clock: clockWarning(n),
    }
  },
}

function chainView(n: FeatureState) {
  const links = chainOf(n)
  const head = headOf(links)
  if (!head) return null
  const root = links[0]?.devices[0]?.id
  return { v: head.seq, fork: n.fork ?? null, heads: n.heads.differ, root }
}
