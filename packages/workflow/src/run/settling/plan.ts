import { type GraphLoop, type GraphNode, givesNeeds, type WorkflowGraph } from '../../graph.ts'
import { loopNeeds, ownNeeds, placesIn } from '../../graph-places.ts'

/** What something waits for, and how many of its loops that stands in. */
export interface Need {
  id: string
  depth: number
}

export interface PlannedStep {
  node: GraphNode
  /** The loops around it, the outermost first. */
  around: readonly GraphLoop[]
  /** Without what those loops waited for already. */
  needs: Need[]
}

export interface PlannedLoop {
  loop: GraphLoop
  around: readonly GraphLoop[]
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
  const { around, insideOf } = placesIn(graph)
  const depths = new Map(
    [...graph.nodes, ...graph.loops].map(({ id, loop }) => [id, around(loop).loops.length]),
  )
  const depthOf = (id: string) => depths.get(id) ?? 0
  // The run’s input is no step: it is always there.
  const needs = (ids: string[]) =>
    ids.filter((id) => depths.has(id)).map((id) => ({ id, depth: depthOf(id) }))

  function planStep(node: GraphNode): PlannedStep {
    const place = around(node.loop)
    const own = ownNeeds(node).filter((id) => !place.needs.has(id))
    return { node, around: place.loops, needs: needs(own) }
  }

  function planLoop(loop: GraphLoop): PlannedLoop {
    return {
      loop,
      around: around(loop.loop).loops,
      needs: needs(loopNeeds(loop)),
      gives: needs(givesNeeds(loop)),
      inside: insideOf(loop.id),
    }
  }

  return {
    steps: new Map(graph.nodes.map((node) => [node.id, planStep(node)])),
    loops: new Map(graph.loops.map((loop) => [loop.id, planLoop(loop)])),
    top: [...graph.nodes, ...graph.loops].filter(({ loop }) => loop === null).map(({ id }) => id),
    depthOf,
  }
}
