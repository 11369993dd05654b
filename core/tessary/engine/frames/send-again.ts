import { background } from '../background.ts'
import { phonesOf } from '../device/records.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { greet } from './greet.ts'
import { cameOn } from './heard.ts'

/** The pauses after the relay said that this device sends too much. */
const FIRST_MS = 2_000
const MOST_MS = 5 * 60_000

const refusedFrames = perState(() => ({
  devices: new Set<string>(),
  pause: FIRST_MS,
  /** When something went again last, on the wall clock. */
  tried: 0,
  stop: undefined as (() => void) | undefined,
}))

/**
 * Has a device get what it is owed once more, after a pause that grows while the relay goes on
 * refusing. All that were refused meanwhile have their turn together.
 */
export function sendAgainLater(n: FeatureState, device: string) {
  const waiting = refusedFrames(n)
  waiting.devices.add(device)
  if (waiting.stop) return
  const calm = Math.abs(n.sw.wall() - waiting.tried) > MOST_MS
  waiting.pause = calm ? FIRST_MS : Math.min(waiting.pause * 2, MOST_MS)
  waiting.stop = n.e.after(waiting.pause, 'tessary: sending again what was refused', () => {
    waiting.stop = undefined
    waiting.tried = n.sw.wall()
    const devices = [...waiting.devices]
    waiting.devices.clear()
    // Once the link is there again, everybody is greeted anyway.
    if (!n.link?.isOpen()) return
    for (const id of devices) if (!n.off.has(id)) sendAgain(n, id)
  })
}

export function forgetRefused(n: FeatureState) {
  const waiting = refusedFrames(n)
  waiting.stop?.()
  waiting.stop = undefined
  waiting.devices.clear()
}

function sendAgain(n: FeatureState, device: string) {
  const phone = phonesOf(n).find(({ id }) => id === device)
  const presence = n.presence.get(device)
  if (phone && presence?.on) {
    n.presence.set(device, { ...presence, greeted: false })
    greet(n, phone)
  }
  cameOn(n, device)
  void background(n, 'handing over the backup’s key', () => n.on.backupOwed(device))
}
