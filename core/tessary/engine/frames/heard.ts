import { background } from '../background.ts'
import { ownOthers } from '../device/records.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { greetComputer } from './greet-computer.ts'

/** Who was heard, or said to be on, since the link opened and since they were last off. */
const devicesOn = perState(() => new Set<string>())

/**
 * To be called after every frame taken from a device, handshakes included. The relay tells only of
 * the person’s own devices: for all others the first frame shows that what is owed can go.
 */
export function heardFrom(n: FeatureState, device: string) {
  if (!devicesOn(n).has(device)) cameOn(n, device)
}

/**
 * A device makes a session of its own accord: it may have started again, without what it had taken
 * and not yet written. So it counts as heard for the first time.
 */
export function beganAnew(n: FeatureState, device: string) {
  devicesOn(n).delete(device)
}

/** A device is there again: it gets what it is owed. */
export function cameOn(n: FeatureState, device: string) {
  devicesOn(n).add(device)
  n.off.delete(device)
  n.on.cameOn(device)
  // It mustn’t cost the frame that showed the device.
  void background(n, 'sending again what a device is owed', () => n.on.resend(device))
  if (ownOthers(n).some(({ id, kind }) => id === device && kind === 'mac')) {
    greetComputer(n, device)
    void background(n, 'carrying people to another computer', () => n.on.carryOn(device))
  }
}

/** That device’s link went, as the relay says: what waited for a session with it is lost. */
export function offNow(n: FeatureState, device: string) {
  devicesOn(n).delete(device)
  n.off.add(device)
  const friend = n.friendsOn.get(device)
  if (friend) n.friendsOn.set(device, { on: false, seen: friend.seen, greeted: false })
  loseWaiting(n, device)
}

/** This device’s own link is gone, and with it all that was known of others. */
export function nobodyIsThere(n: FeatureState) {
  devicesOn(n).clear()
  for (const device of n.sent.keys()) loseWaiting(n, device)
  n.sessions?.forgetAll()
  for (const devices of [n.presence, n.friendsOn]) {
    for (const [id, { seen }] of devices) devices.set(id, { on: false, seen, greeted: false })
  }
}

/** For a device that left its list: nothing is known of it any more. */
export function forgetDevice(n: FeatureState, device: string) {
  devicesOn(n).delete(device)
  n.off.delete(device)
  n.presence.delete(device)
  n.sessions?.forget(device)
}

function loseWaiting(n: FeatureState, device: string) {
  for (const number of n.sessions?.forget(device) ?? []) n.on.droppedFrame(number)
}
