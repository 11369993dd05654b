import { type GraphNode, INBOX_OUTS, own } from '../../graph.ts'
import type { CompileContext, Node } from '../context.ts'
import { reportAt } from '../report.ts'
import { namesUsedIn } from '../tree.ts'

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
