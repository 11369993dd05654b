import type { LogicalOperator } from 'acorn'
import type { Expression } from '../context.ts'

/** The parts of a chain of one logical operator, in order, however it is grouped. */
export function chainParts(expression: Expression, operator: LogicalOperator): Expression[] {
  const parts: Expression[] = []
  const stack = [expression]
  for (let next = stack.pop(); next; next = stack.pop()) {
    if (next.type === 'LogicalExpression' && next.operator === operator) {
      stack.push(next.right, next.left)
    } else parts.push(next)
  }
  return parts
}
