import type { Caller, FunctionDef } from '#packages/contracts'
import type { Gate } from '#packages/programs'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxAutomation, InboxItem } from '../types.ts'

/** Compiles, approves and keeps the programs. */
export function gate(): Gate<InboxAutomation> {
  return notHereYet('gate')
}

export function recordsOf(): InboxAutomation[] {
  return notHereYet('recordsOf')
}

/** Throws 404. */
export function findRecord(_id: string): InboxAutomation {
  return notHereYet('findRecord')
}

/** Acts on what a look kept. */
export function raise(_rows: InboxItem[]): void {
  notHereYet('raise')
}

/** Whether the person’s approval of a running automation covers a call. */
export function approvedCall(_fn: FunctionDef, _caller: Caller): boolean {
  return notHereYet('approvedCall')
}

/** Those that fold into a label, as `id` and `name`. */
export function foldersOf(_label: string, _rows: InboxItem[]): { id: string; name: string }[] {
  return notHereYet('foldersOf')
}
