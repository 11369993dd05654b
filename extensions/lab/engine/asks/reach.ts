import type { FunctionResult } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { AskingCall } from '../types/asks.ts'

/** Undefined once the experiment’s Python may run; else the refusal that the call answers. */
export async function reachPython(
  ctx: AskingCall,
  experiment: string,
  first?: string,
): Promise<FunctionResult | undefined> {
  return notBuilt('how far Python reaches', ctx, experiment, first)
}

/** The same for a file outside the experiment’s place; `path` is from the Lab’s home. */
export async function reachWrite(
  ctx: AskingCall,
  experiment: string,
  path: string,
  first?: string,
): Promise<FunctionResult | undefined> {
  return notBuilt('how far files are written', ctx, experiment, path, first)
}

/** The folder of Documents that a file is kept in, an experiment’s own by itself; `no` refuses it. */
export async function intoUnder(
  ctx: AskingCall,
  into: string | undefined,
  name: string,
): Promise<{ into: string; no?: FunctionResult }> {
  return notBuilt('where a file is kept', ctx, into, name)
}
