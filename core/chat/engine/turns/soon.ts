import { setTimeout } from 'node:timers/promises'

const SOON_MS = 500

/** Waits for a turn’s end, though not for long: a call may keep it. */
export async function orSoon(end: Promise<void>) {
  await Promise.race([end, setTimeout(SOON_MS, undefined, { ref: false })])
}
