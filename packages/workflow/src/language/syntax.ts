import type { CallExpression, Expression, Identifier, Node, ObjectPattern, Super } from 'acorn'
import { isPrimitive } from './primitives.ts'

/*
 * Small readers of the parser’s tree. Each answers undefined when the form doesn’t fit.
 */

type Piece = Node | null | undefined

/** A call of a plain name. */
type NamedCall = CallExpression & { callee: Identifier }

/** The called name, when the callee is a plain name. */
export function calleeName(call: CallExpression): string | undefined {
  return call.callee.type === 'Identifier' ? call.callee.name : undefined
}

export function isCall(node: Piece): node is CallExpression {
  return node?.type === 'CallExpression'
}

export function isCallOf(node: Piece, name: string): node is NamedCall {
  return isCall(node) && calleeName(node) === name
}

/** A call of a step word. */
export function isPrimitiveCall(node: Piece): node is NamedCall {
  return isCall(node) && isPrimitive(calleeName(node) ?? '')
}

/** The method’s name in `x.name(…)`; none for `x[…](…)`. */
export function methodOf({ callee }: CallExpression): string | undefined {
  if (callee.type !== 'MemberExpression' || callee.computed) return undefined
  return callee.property.type === 'Identifier' ? callee.property.name : undefined
}

export function isAfterCall(node: Piece): node is CallExpression {
  return isCall(node) && methodOf(node) === 'after'
}

/** The `x(…)` that `x(…).a(…).b(…)` begins with. */
export function innermostCall(node: Piece): CallExpression | undefined {
  let reached: Piece = node
  while (isCall(reached) && reached.callee.type === 'MemberExpression') {
    reached = reached.callee.object
  }
  return isCall(reached) ? reached : undefined
}

/** Whether it makes a step: a step word’s call, perhaps awaited, perhaps with `.after` behind it. */
export function isNodeMaking(node: Expression | Super | null | undefined): boolean {
  const call = node?.type === 'AwaitExpression' ? node.argument : node
  return isPrimitiveCall(call) || (isAfterCall(call) && isPrimitiveCall(innermostCall(call)))
}

/** The text of a string, or of a template without expressions. */
export function plainString(node: Piece): string | undefined {
  const expression = node as Expression | null | undefined
  if (expression?.type === 'Literal') {
    return typeof expression.value === 'string' ? expression.value : undefined
  }
  if (expression?.type !== 'TemplateLiteral' || expression.expressions.length > 0) return undefined
  return expression.quasis[0]?.value.cooked ?? ''
}

/** An object key’s text: a plain name, a string or a number. */
export function keyOf(node: Piece): string | undefined {
  const key = node as Expression | null | undefined
  if (key?.type === 'Identifier') return key.name
  if (key?.type !== 'Literal') return undefined
  return typeof key.value === 'string' || typeof key.value === 'number'
    ? String(key.value)
    : undefined
}

/** The name that a pattern takes as it is named, such as `item` in `{ item }`. */
export function takenAsNamed(entry: ObjectPattern['properties'][number]): Identifier | undefined {
  if (entry.type !== 'Property' || entry.computed) return undefined
  const { key, value } = entry
  const same = key.type === 'Identifier' && value.type === 'Identifier' && key.name === value.name
  return same ? value : undefined
}
