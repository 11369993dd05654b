import { USER_LANE } from '../types/numbers.ts'
import type { PowerReading, ProcessingPolicy, ProcessingSettings } from '../types/processing.ts'
import { HEATS } from './read-power.ts'

/** Seconds without a key or a pointer after which the quiet pace does more. */
const IDLE_AFTER = 180

/** What may be done at a pace in a moment: the first condition that holds decides. */
export function policyFor(
  { mode, heavyJobs, lightJobs }: ProcessingSettings,
  paused: boolean,
  power?: PowerReading,
): ProcessingPolicy {
  const base: ProcessingPolicy = {
    mode,
    user: USER_LANE,
    heavy: heavyJobs,
    light: lightJobs,
    qos: mode !== 'fast',
    rest: 0,
    restMaxMs: 0,
    heldBy: null,
    slowedBy: null,
    idleBoost: false,
  }
  const heat = power ? HEATS.indexOf(power.thermal) : 0

  if (paused) return { ...base, heavy: 0, light: 0, heldBy: 'user' }
  if (mode === 'fast') return base
  if (mode === 'balanced') {
    if (heat === 3) return { ...base, heavy: 0, light: 1, heldBy: 'thermal' }
    if (heat === 2) {
      const light = Math.min(2, lightJobs)
      return { ...base, heavy: 1, light, slowedBy: 'thermal', rest: 1, restMaxMs: 15_000 }
    }
    return power?.lowPower ? { ...base, heavy: 1 } : base
  }

  const quiet = { ...base, heavy: 1, light: 2, rest: 0.25, restMaxMs: 3_000 }
  if (heat === 3) return { ...quiet, heavy: 0, light: 0, heldBy: 'thermal' }
  if (power?.lowPower) return { ...quiet, heavy: 0, light: 1, heldBy: 'lowpower' }
  if (power?.onBattery) return { ...quiet, heavy: 0, light: 1, heldBy: 'battery' }
  if (heat === 2) return { ...quiet, heavy: 0, light: 1, heldBy: 'thermal' }
  if (heat === 1) return { ...quiet, rest: 1, restMaxMs: 15_000, slowedBy: 'thermal' }
  if ((power?.idleSeconds ?? 0) >= IDLE_AFTER) {
    return { ...quiet, heavy: 2, rest: 0.1, restMaxMs: 1_000, idleBoost: true }
  }
  return quiet
}
