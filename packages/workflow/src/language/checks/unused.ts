import type { AnyNode } from 'acorn'
import { type GraphNode, INBOX_OUTS, own } from '../../graph.ts'
import type { CompileContext, Node } from '../context.ts'
import { reportAt } from '../report.ts'
import { children } from '../tree.ts'

/** Their point is what they do. */
const DOES = new Set<string>(['keep', 'notify', 'foryou', 'remember', 'run', 'code', ...INBOX_OUTS])

/** Reports the steps and eaches at the top whose result nobody uses. */
export function checkUsed(context: CompileContext, tree: Node): void {
  const used = namesUsedIn(tree)

  for (const { id, item, at, gives, when, loop } of context.loops) {
    if (!gives || used.has(id) || when.length > 0 || loop !== null) continue
    const fix = `use what it gathers with await ${id}, or write for (const ${item} of …) { … } when nothing is gathered`
    reportAt(context, at, `The each ${id} is never used: ${fix}`)
  }

  for (const node of context.nodes) {
    const { id, kind, at } = node
    if (used.has(id) || context.offered.has(id) || doesSomething(context, node)) continue
    const hasName = !id.startsWith(`${kind}-`)
    reportAt(
      context,
      at,
      hasName
        ? `The node ${id} is never used: use it with await ${id}, order a node after it with .after(await ${id}), or remove it`
        : `This ${kind} is never used: give it a name with const and use it with await name, or remove it`,
    )
  }
}

function doesSomething({ known }: CompileContext, node: GraphNode): boolean {
  if (node.when.length > 0 || node.loop !== null || DOES.has(node.kind)) return true
  return node.kind === 'call' && own(known.functions, node.function)?.changes === true
}

/** Every name that stands for a value anywhere, by its text alone. */
function namesUsedIn(tree: Node): Set<string> {
  const names = new Set<string>()
  const stack = [tree]
  for (let next = stack.pop(); next; next = stack.pop()) {
    const node = next as AnyNode
    if (node.type === 'Identifier') names.add(node.name)
    for (const inside of valuesIn(node)) stack.push(inside)
  }
  return names
}

/** What is inside a syntax node, but for the names that it declares and those of fields. */
function valuesIn(node: AnyNode): Node[] {
  if (node.type === 'VariableDeclarator') return node.init ? [node.init] : []
  if (node.type === 'MemberExpression' && !node.computed) return [node.object]
  if (node.type === 'Property' && !node.computed) return [node.value]
  return children(node)
}
