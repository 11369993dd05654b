import type { NodeBody, NodeKind } from '../../graph.ts'
import { notHereYet } from '../../not-here-yet.ts'
import type { CallExpression, CompileContext, WalkPosition } from '../context.ts'

/** What a step’s call says; undefined after reporting why it makes no step. */
export function bodyOf(
  _context: CompileContext,
  _call: CallExpression,
  _word: NodeKind,
  _where: WalkPosition,
): NodeBody | undefined {
  return notHereYet('bodyOf')
}
