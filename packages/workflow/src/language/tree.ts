import type { AnyNode, CallExpression } from 'acorn'
import type { Node } from './context.ts'
import { calleeName, isCall } from './syntax.ts'

export function isNode(value: unknown): value is AnyNode {
  return (
    typeof value === 'object' && value !== null && 'type' in value && typeof value.type === 'string'
  )
}

/** The syntax nodes directly inside one, in the order of its fields. */
export function children(node: Node): AnyNode[] {
  // Every node of a program passes here several times at each compile.
  const nodes: AnyNode[] = []
  for (const field of Object.values(node)) {
    if (Array.isArray(field)) {
      for (const item of field) if (isNode(item)) nodes.push(item)
    } else if (isNode(field)) nodes.push(field)
  }
  return nodes
}

/** The calls of the named words in the whole tree, in the order written. */
export function* callsOf(node: Node, words: ReadonlySet<string>): Generator<CallExpression> {
  const stack = [node]
  for (let next = stack.pop(); next; next = stack.pop()) {
    if (isCall(next) && words.has(calleeName(next) ?? '')) yield next
    // One by one: a list of a hundred thousand items is more than a call takes.
    for (const child of children(next).reverse()) stack.push(child)
  }
}
