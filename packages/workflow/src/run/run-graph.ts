import { notHereYet } from '../not-here-yet.ts'
import type { GraphReport, GraphRunOptions } from './types.ts'

/** Runs a program once. Nothing that a step does makes it throw. */
export async function runGraph(_options: GraphRunOptions): Promise<GraphReport> {
  return notHereYet('runGraph')
}
