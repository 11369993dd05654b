import { notHereYet } from '../not-here-yet.ts'
import type { CallOutcome } from './types.ts'

/** Any value as prompts, outputs and screens read it. */
export function textOf(_value: unknown): string {
  return notHereYet('textOf')
}

export function listText(_list: readonly unknown[]): string {
  return notHereYet('listText')
}

export function recordText(_record: Record<string, unknown>): string {
  return notHereYet('recordText')
}

export function outcomeText(_outcome: CallOutcome): string {
  return notHereYet('outcomeText')
}
