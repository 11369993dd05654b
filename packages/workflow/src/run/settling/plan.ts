import {
  chainOf,
  type GraphLoop,
  type GraphNode,
  givesNeeds,
  insideOf,
  loopNeeds,
  needsOf,
  type WorkflowGraph,
} from '../../graph.ts'

/** What something waits for, and how many of its loops that stands in. */
export interface Need {
  id: string
  depth: number
}

export interface PlannedStep {
  node: GraphNode
  /** The loops around it, the outermost first. */
  around: GraphLoop[]
  /** Without what those loops waited for already. */
  needs: Need[]
}

export interface PlannedLoop {
  loop: GraphLoop
  around: GraphLoop[]
  needs: Need[]
  /** What the value that an each gathers reads. */
  gives: Need[]
  /** The steps and loops directly inside. */
  inside: string[]
}

export interface RunPlan {
  steps: Map<string, PlannedStep>
  loops: Map<string, PlannedLoop>
  /** The steps and loops that stand in no loop. */
  top: string[]
  depthOf(id: string): number
}

/** What a run needs to know of its graph, worked out once and not again for every item. */
export function planOf(graph: WorkflowGraph): RunPlan {
  const arounds = new Map(
    [...graph.nodes, ...graph.loops].map(({ id, loop }) => [id, chainOf(graph, loop)]),
  )
  const around = (id: string) => arounds.get(id) ?? []
  const depthOf = (id: string) => around(id).length
  // The run’s input is no step: it is always there.
  const needs = (ids: string[]) =>
    ids.filter((id) => arounds.has(id)).map((id) => ({ id, depth: depthOf(id) }))

  function planStep(node: GraphNode): PlannedStep {
    const waitedFor = new Set(around(node.id).flatMap(loopNeeds))
    const own = needsOf(graph, node).filter((id) => !waitedFor.has(id))
    return { node, around: around(node.id), needs: needs(own) }
  }

  function planLoop(loop: GraphLoop): PlannedLoop {
    return {
      loop,
      around: around(loop.id),
      needs: needs(loopNeeds(loop)),
      gives: needs(givesNeeds(loop)),
      inside: insideOf(graph, loop),
    }
  }

  return {
    steps: new Map(graph.nodes.map((node) => [node.id, planStep(node)])),
    loops: new Map(graph.loops.map((loop) => [loop.id, planLoop(loop)])),
    top: [...graph.nodes, ...graph.loops].filter(({ loop }) => loop === null).map(({ id }) => id),
    depthOf,
  }
}
