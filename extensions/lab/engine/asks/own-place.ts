import { resolve } from 'node:path'
import { within } from '#packages/os'
import { reallyInside } from '../places/paths.ts'
import { pileOf } from '../places/place-records.ts'
import { lab } from '../state/lab.ts'
import type { AskingCall } from '../types/asks.ts'
import { turnExperiment } from './turn-of-call.ts'

/**
 * Whether a path from the Lab’s home lies in the place of the experiment whose turn makes the call, also
 * once links are followed: a run can leave one that leads elsewhere.
 */
export function inOwnPlace(call: Pick<AskingCall, 'caller'>, path: string): boolean {
  const experiment = turnExperiment(call)
  if (experiment === undefined) return false
  const { root } = lab()
  const pile = pileOf(root, experiment)
  const at = resolve(root, path.replace(/^\/+/, ''))
  return at !== pile && within(at, pile) && reallyInside(pile, at)
}
