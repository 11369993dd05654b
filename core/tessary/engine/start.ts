import { background } from './background.ts'
import { withForm } from './device/form.ts'
import { secretOf } from './device/key.ts'
import { personOf, phonesOf } from './device/records.ts'
import { log } from './device/told.ts'
import { howMany } from './how-many.ts'
import { reconcile } from './link/reconcile.ts'
import type { Area } from './types/areas.ts'
import type { FeatureState } from './types/feature-state.ts'

/** Starts the app once; what its areas hook up is undone at the stop. */
export function start(n: FeatureState, areas: readonly Area[]) {
  if (n.started) return
  const person = personOf(n)
  // A locked keychain asks the person, and the engine’s door opens only after this start.
  if (person) void background(n, 'reading this device’s key', () => secretOf(n))
  withForm(n)
  for (const area of areas) {
    const undo = area.start?.(n)
    if (undo) n.stops.push(undo)
  }
  n.started = true
  if (person) log(n, `started as @${person.handle} with ${howMany(phonesOf(n).length, 'device')}`)
  for (const area of areas) area.resume?.(n)
  n.e.computer.onceOwn(() => reconcile(n))
}

export function stop(n: FeatureState) {
  n.started = false
  n.awake?.stop()
  n.awake = undefined
  n.link?.want(false)
  n.link = undefined
  n.expiry?.()
  for (const undo of n.stops.splice(0)) {
    try {
      undo()
    } catch (error) {
      log(n, 'something couldn’t be stopped', error)
    }
  }
}
