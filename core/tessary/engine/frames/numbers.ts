import { isRecord } from '#packages/contracts'
import { log } from '../device/told.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

/*
 * The numbers of frames. A device takes each number of another once, so what was taken and what was
 * handed out must outlast a restart.
 */

/** Numbers handed out are saved this far ahead, to write once a minute and not at each frame. */
const AHEAD = 60_000

const SAVE_MS = 1_000

const numbers = perState((n) => ({
  /** By device: the number of the last frame taken from it. */
  taken: savedNumbers(n, 'lastN'),
  /** By device: the highest number of a frame opened from it. */
  opened: savedNumbers(n, 'opened'),
  /** Above every number handed out. */
  floor: n.h.state.get('nextN', 0),
  /** What the floor is saved as. */
  savedFloor: n.h.state.get('nextN', 0),
  stopSave: undefined as (() => void) | undefined,
}))

/** The number of the last frame taken from a device; 0 when none was. */
export function lastN(n: FeatureState, sender: string): number {
  return numbers(n).taken.get(sender) ?? 0
}

/** To be set before the frame is opened, with no wait since its check, or it passes twice. */
export function setLastN(n: FeatureState, sender: string, number: number) {
  numbers(n).taken.set(sender, number)
  saveNumbersSoon(n)
}

/**
 * For the frame sessions, which write to it. Without it every device would send again, after a
 * restart, what it had sent in the last ten minutes.
 */
export function openedNumbers(n: FeatureState): Map<string, number> {
  return numbers(n).opened
}

/** A number for the next frame to a device, above all that were ever handed out. */
export function nextN(n: FeatureState, to: string): number {
  const state = numbers(n)
  const number = Math.max((n.sent.get(to) ?? 0) + 1, n.sw.wall(), state.floor)
  n.sent.set(to, number)
  state.floor = number + 1
  if (state.floor > state.savedFloor) {
    state.savedFloor = state.floor + AHEAD
    saveFloor(n, state.savedFloor)
  }
  return number
}

/** A full disk holds back no frame: only a clock that is set back would need what is saved. */
function saveFloor(n: FeatureState, floor: number) {
  try {
    n.h.state.set('nextN', floor)
  } catch (error) {
    log(n, 'the numbers of frames couldn’t be saved', error)
  }
}

/** Writes what was taken; for the stop, too. */
export function saveNumbers(n: FeatureState) {
  const state = numbers(n)
  if (!state.stopSave) return
  state.stopSave()
  state.stopSave = undefined
  n.h.state.set('lastN', Object.fromEntries(state.taken))
  n.h.state.set('opened', Object.fromEntries(state.opened))
}

/** This device has another key from now on, or none: nobody’s old frames open any more. */
export function forgetNumbers(n: FeatureState) {
  const state = numbers(n)
  state.stopSave?.()
  state.stopSave = undefined
  state.taken.clear()
  state.opened.clear()
  n.sent.clear()
  n.h.state.del('lastN')
  n.h.state.del('opened')
}

function saveNumbersSoon(n: FeatureState) {
  const state = numbers(n)
  state.stopSave ??= n.e.after(SAVE_MS, 'tessary: saving the numbers of frames', () =>
    saveNumbers(n),
  )
}

function savedNumbers(n: FeatureState, key: string): Map<string, number> {
  const saved = n.h.state.get<unknown>(key, {})
  const entries = isRecord(saved) ? Object.entries(saved) : []
  return new Map(
    entries.filter((entry): entry is [string, number] => Number.isSafeInteger(entry[1])),
  )
}
