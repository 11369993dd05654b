import {
  chainOf,
  type GraphNode,
  givesNeeds,
  INPUT,
  inValue,
  valuesOf,
  type WorkflowGraph,
} from '#packages/workflow'

/** They get no box: who reads one is joined to what that one reads. */
const FOLDED = ['compute', 'recall']

export function isFolded({ kind }: Pick<GraphNode, 'kind'>): boolean {
  return FOLDED.includes(kind)
}

/** The ids that a step reads or waits for, the lists that it is done for among them. */
export function readsOf(graph: WorkflowGraph, node: GraphNode): string[] {
  const lists = chainOf(graph, node.loop).map(({ over }) => over)
  const ids = [...[...valuesOf(node), ...lists].flatMap(inValue), ...node.after]
  return distinct(ids).filter((id) => id !== node.id)
}

/** Finds the boxes that ids lead to, through steps and loops that have none. */
export function boxesOf(graph: WorkflowGraph) {
  const nodes = new Map(graph.nodes.map((node) => [node.id, node]))
  const loops = new Map(graph.loops.map((loop) => [loop.id, loop]))
  /** By what has no box itself: in a long row of such steps each is asked for again and again. */
  const boxesByNode = new Map<string, string[]>()

  function boxesBehind(ids: string[]): string[] {
    return distinct(ids.flatMap(boxesAt))
  }

  function boxesAt(id: string): string[] {
    const node = nodes.get(id)
    if (id === INPUT || (node && !isFolded(node))) return [id]
    const earlier = boxesByNode.get(id)
    if (earlier) return earlier
    boxesByNode.set(id, [])
    const loop = loops.get(id)
    const reads = loop ? [...inValue(loop.over), ...givesNeeds(loop)] : []
    const boxes = boxesBehind(node ? readsOf(graph, node) : reads)
    boxesByNode.set(id, boxes)
    return boxes
  }
  return boxesBehind
}

function distinct(ids: string[]): string[] {
  return [...new Set(ids)]
}
