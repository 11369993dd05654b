import { givesNeeds } from '../../graph.ts'
import { type GraphPlaces, loopNeeds, placesIn } from '../../graph-places.ts'
import type { CompileContext } from '../context.ts'
import { reportAt } from '../report.ts'
import { listed } from '../words.ts'

/** Reports steps and loops that need each other, since none of them could ever start. */
export function checkCircles(context: CompileContext): void {
  const places = placesIn(context)
  for (const circle of circlesIn(edgesOf(context, places))) {
    const members = new Set(circle)
    const loops = context.loops.filter(({ id }) => members.has(id))
    const inside = new Set(loops.flatMap(({ id }) => places.insideOf(id)))
    const outside = circle.filter((id) => !inside.has(id))
    const names = listed(outside.length > 1 ? outside : circle)
    const first = [...context.nodes, ...context.loops].find(({ id }) => id === circle[0])
    if (!first) continue
    const fix = 'remove the .after or the await that closes it'
    reportAt(
      context,
      first.at,
      `The nodes ${names} need each other in a circle, so none can start: ${fix}`,
    )
  }
}

/** What each step and each loop needs. A loop ends only when everything inside it has. */
function edgesOf(
  { nodes, loops }: Pick<CompileContext, 'nodes' | 'loops'>,
  { needsOf, insideOf }: GraphPlaces,
): Map<string, readonly string[]> {
  return new Map([
    ...nodes.map((node) => [node.id, needsOf(node)] as const),
    ...loops.map((loop) => {
      const needs = [...insideOf(loop.id), ...loopNeeds(loop), ...givesNeeds(loop)]
      return [loop.id, [...new Set(needs)]] as const
    }),
  ])
}

interface Visit {
  id: string
  index: number
  /** The lowest index that it leads back to. */
  low: number
  needs: Iterator<string>
}

/**
 * Tarjan’s strongly connected components of two or more ids, each in the order of the edges. It
 * keeps its own stack, since a program may be a chain of thousands of steps.
 */
function circlesIn(edges: ReadonlyMap<string, readonly string[]>): string[][] {
  const visited = new Map<string, Visit>()
  const open: Visit[] = []
  const circles: string[][] = []

  const begin = (id: string): Visit => {
    const index = visited.size
    const visit = { id, index, low: index, needs: (edges.get(id) ?? []).values() }
    visited.set(id, visit)
    open.push(visit)
    return visit
  }

  for (const start of edges.keys()) {
    const path = visited.has(start) ? [] : [begin(start)]
    for (let visit = path.at(-1); visit; visit = path.at(-1)) {
      const { value: need, done } = visit.needs.next()
      if (!done) {
        const met = visited.get(need)
        if (!met && edges.has(need)) path.push(begin(need))
        else if (met && open.includes(met)) visit.low = Math.min(visit.low, met.index)
        continue
      }
      path.pop()
      const outer = path.at(-1)
      if (outer) outer.low = Math.min(outer.low, visit.low)
      if (visit.low !== visit.index) continue
      const circle = new Set(open.splice(open.indexOf(visit)).map(({ id }) => id))
      if (circle.size > 1) circles.push([...edges.keys()].filter((id) => circle.has(id)))
    }
  }
  return circles
}
