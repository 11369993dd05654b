import type { GraphNode, WorkflowGraph } from '../../graph.ts'
import { placesIn } from '../../graph-places.ts'

/** The steps that run together, in the order in which they can start. */
export function waves(graph: Pick<WorkflowGraph, 'nodes' | 'loops'>): GraphNode[][] {
  const depths = depthsOf(graph)
  const byDepth = Map.groupBy(graph.nodes, ({ id }) => depths.get(id) ?? 0)
  return [...byDepth].sort(([a], [b]) => a - b).map(([, nodes]) => nodes)
}

/**
 * One more than the deepest of what a step waits for; a loop is as deep as what is inside it. It
 * keeps its own stack, since a program may be a chain of thousands of steps.
 */
function depthsOf(graph: Pick<WorkflowGraph, 'nodes' | 'loops'>): Map<string, number> {
  const { needsOf, insideOf } = placesIn(graph)
  const needs = new Map<string, { ids: string[]; more: number }>()
  for (const node of graph.nodes) needs.set(node.id, { ids: needsOf(node), more: 1 })
  for (const loop of graph.loops) needs.set(loop.id, { ids: insideOf(loop.id), more: 0 })
  const begun = new Set<string>()
  const depths = new Map<string, number>()
  const path = [...needs.keys()]
  for (let id = path.at(-1); id !== undefined; id = path.at(-1)) {
    const { ids = [], more = 0 } = needs.get(id) ?? {}
    const needed = ids.filter((need) => needs.has(need))
    if (!begun.has(id)) {
      begun.add(id)
      for (const need of needed) if (!begun.has(need)) path.push(need)
      continue
    }
    path.pop()
    const deepest = (most: number, need: string) => Math.max(most, (depths.get(need) ?? 0) + more)
    depths.set(id, needed.reduce(deepest, 0))
  }
  return depths
}
