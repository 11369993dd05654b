import type { ArrowFunctionExpression, ForOfStatement, Identifier } from 'acorn'
import { notHereYet } from '../not-here-yet.ts'
import type { Binding, Block, CallExpression, CompileContext, Node, Statement } from './context.ts'

/**
 * The first pass: declares every name of the statements in the block, and opens and records the
 * blocks inside them. So a name is known, with its kind, wherever it is used.
 */
export function collect(
  _context: CompileContext,
  _statements: readonly Statement[],
  _block: Block,
): void {
  notHereYet('collect')
}

/** Declares one name, or reports why it can’t. */
export function declare(
  _context: CompileContext,
  _block: Block,
  _node: Identifier,
  _binding: Binding,
): void {
  notHereYet('declare')
}

/** What the name stands for in the block or in one around it. */
export function lookup(_block: Block, _name: string): Binding | undefined {
  return notHereYet('lookup')
}

/** What a name stands for where it is used; undefined after reporting why there is nothing. */
export function resolve(
  _context: CompileContext,
  _block: Block,
  _node: Node,
  _name: string,
): Binding | undefined {
  return notHereYet('resolve')
}

/** The block’s statements, or the one statement itself. */
export function statementsOf(_statement: Statement): Statement[] {
  return notHereYet('statementsOf')
}

/** "for-<line>" */
export function loopId(_loop: ForOfStatement): string {
  return notHereYet('loopId')
}

/** The function’s body, when an each’s second argument is an arrow function. */
export function eachBody(_call: CallExpression): ArrowFunctionExpression['body'] | undefined {
  return notHereYet('eachBody')
}

/** The block that the first pass recorded for the node, else a new one inside `outer`. */
export function blockOf(_context: CompileContext, _node: Node, _outer: Block): Block {
  return notHereYet('blockOf')
}
