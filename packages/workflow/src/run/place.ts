import { notHereYet } from '../not-here-yet.ts'
import type { ForYouAsk, KeepAsk, NotifyAsk, Outlets, StepEnd } from './types.ts'

/*
 * Each `held…` gives what the step would hand over, for a check run, and throws with the words
 * why there is nothing; each `run…` hands it over. An option that the step lacks is undefined.
 */

export function heldKeep(_node: string, _value: unknown, _title: unknown): KeepAsk {
  return notHereYet('heldKeep')
}

export async function runKeep(
  _node: string,
  _value: unknown,
  _title: unknown,
  _keep: Outlets['keep'],
): Promise<StepEnd> {
  return notHereYet('runKeep')
}

/** The values of a notify step. */
export interface NotifyValues {
  line: unknown
  do?: unknown
  link?: unknown
  why?: unknown
}

export function heldNotify(_node: string, _values: NotifyValues): NotifyAsk {
  return notHereYet('heldNotify')
}

export async function runNotify(
  _node: string,
  _values: NotifyValues,
  _notify: Outlets['notify'],
): Promise<StepEnd> {
  return notHereYet('runNotify')
}

/** With the message’s title. */
export function heldForYou(
  _node: string,
  _item: unknown,
  _why: unknown,
): ForYouAsk & { title: string } {
  return notHereYet('heldForYou')
}

export async function runForYou(
  _node: string,
  _item: unknown,
  _why: unknown,
  _foryou: Outlets['foryou'],
): Promise<StepEnd> {
  return notHereYet('runForYou')
}
