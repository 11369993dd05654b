import type { GraphParam } from '../../graph.ts'
import { notHereYet } from '../../not-here-yet.ts'
import type { CallExpression, CompileContext } from '../context.ts'

/** What a param(…) declares. It reads the context’s params, and leaves adding to them to the walk. */
export function paramOf(_context: CompileContext, _call: CallExpression): GraphParam | undefined {
  return notHereYet('paramOf')
}
