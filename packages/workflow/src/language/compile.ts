import type { DeclaredEvent } from '../declared-event.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { WorldFn } from '../run/types.ts'
import type { CompileKnown, CompileOptions, CompileResult } from './context.ts'

/**
 * Reads a program and never runs it: its graph and a summary for the person, or every problem.
 * What it may call comes as `CompileKnown` or as its functions alone; third come the options, or
 * the events alone.
 */
export function compile(
  _program: string,
  _known: CompileKnown | Record<string, WorldFn>,
  _eventsOrOptions?: CompileOptions | Record<string, DeclaredEvent>,
  _options?: CompileOptions,
): CompileResult {
  return notHereYet('compile')
}
