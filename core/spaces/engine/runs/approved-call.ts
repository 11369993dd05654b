import type { Caller, FunctionDef } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'

/** An approved automation’s own run makes the call, and its program names the function. */
export function approvedCall(_fn: FunctionDef, _caller: Caller): boolean {
  return notHereYet('approvedCall')
}
