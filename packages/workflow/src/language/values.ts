import type { GraphCondition, GraphValue } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type {
  CallExpression,
  CompileContext,
  Entries,
  Expression,
  Node,
  ObjectExpression,
  WalkPosition,
  Written,
} from './context.ts'

export const AWAIT_CALL = 'await is disallowed before a function call: use function(await value)'

/** The value of an expression; undefined after reporting why there is none. */
export function readValue(
  _context: CompileContext,
  _expression: Written,
  _where: WalkPosition,
): GraphValue | undefined {
  return notHereYet('readValue')
}

/** An if’s test. */
export function conditionOf(
  _context: CompileContext,
  _test: Expression,
  _where: WalkPosition,
): GraphCondition | undefined {
  return notHereYet('conditionOf')
}

/** The value of something gone over as a list; `whose` names it in the message (“A loop”). */
export function listOf(
  _context: CompileContext,
  _expression: Written,
  _where: WalkPosition,
  _whose: string,
): GraphValue | undefined {
  return notHereYet('listOf')
}

/** The properties of an object literal; undefined after reporting one that can’t be read. */
export function entries(_context: CompileContext, _object: ObjectExpression): Entries | undefined {
  return notHereYet('entries')
}

/** Gives the value back, and notes which field of a result it reads. */
export function readAt(
  _context: CompileContext,
  _node: Node,
  _value: GraphValue,
  _where: WalkPosition,
): GraphValue {
  return notHereYet('readAt')
}

/** Whether a call makes something that is no value: a step, an `.after`, a param or the out. */
export function makesNode(_call: CallExpression): boolean {
  return notHereYet('makesNode')
}
