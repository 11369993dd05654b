import type { AutomationModels } from '#packages/models'
import { boxesOf, isFolded, readsOf } from '#packages/programs'
import {
  chainOf,
  eventOnly,
  type GraphNode,
  INPUT,
  inGuards,
  type TriggerEvent,
  type WorkflowGraph,
} from '#packages/workflow'
import { keyOf } from '../events/declared-events.ts'
import type { Draft } from './draft.ts'
import { boxOf } from './node-words.ts'
import { nameOfWhen } from './when-steps.ts'

interface Starts {
  whens: TriggerEvent[]
  /** A step for each when, or the one step of a program that has fewer than two. */
  steps: Draft[]
}

/** A box for each step of a program, and the diamonds where it branches or waits. */
export function nodeSteps(
  graph: WorkflowGraph,
  { whens, steps: starts }: Starts,
  models: Partial<AutomationModels>,
): Draft[] {
  const several = whens.length > 1
  const drafts: Draft[] = []
  const diamonds = new Map<string, string>()
  const boxesBehind = boxesOf(graph)
  const isNode = (id: string) => graph.nodes.some((node) => node.id === id)

  for (const node of graph.nodes) if (!isFolded(node)) addSteps(node)
  return drafts

  function addSteps(node: GraphNode) {
    const on = several ? (node.on ?? starts.flatMap((start) => start.on)) : []
    const start = startOf(on)
    let needs = needsOf(node, start, on)
    const waitsFor = needs.filter(isNode)
    if (waitsFor.length > 1 && !needs.some((id) => draftOf(id)?.slot === 'if')) {
      const id = `await-${node.id}`
      const says = `${node.id} reads ${waitsFor.join(' and ')}: it waits for both`
      const others = several ? needs.filter((need) => !isNode(need)) : []
      drafts.push({ ...diamond('await'), id, says, needs: [...others, ...waitsFor], on })
      needs = [id]
    }
    drafts.push({ ...boxOf(node, models), needs: needs.length > 0 ? needs : [start], on })
  }

  function needsOf(node: GraphNode, start: string, on: string[]): string[] {
    const reads = boxesBehind(readsOf(graph, node))
    const guards = [...chainOf(graph, node.loop).flatMap(({ when }) => when), ...node.when]
    // Which event it was is told by where the step starts.
    const conditions = several ? guards.filter((guard) => !eventOnly(guard.condition)) : guards
    if (conditions.length > 0) {
      const asks = boxesBehind(inGuards(conditions))
      const names = asks.filter((id) => id !== INPUT).join(', ') || 'the event'
      const branch = sharedDiamond('if', JSON.stringify([start, conditions]), {
        says: `if: what it guards goes only when it holds · it reads ${names}`,
        needs: asks.length > 0 ? from(start, asks) : [start],
        on,
      })
      return [branch, ...reads.filter((id) => id !== INPUT && !asks.includes(id))]
    }
    const needs = from(start, reads)
    const isGuarded = guards.length > 0 && !needs.some((id) => runsOnlyOn(id, on))
    return isGuarded ? distinct([start, ...needs]) : needs
  }

  /** The step where something starts that runs on these events. */
  function startOf(on: string[]): string {
    if (!several) return INPUT
    const its = starts.filter((start) => start.on.some((key) => on.includes(key)))
    const [only] = its
    if (only && its.length === 1) return only.id
    const names = whens.filter((when) => on.includes(keyOf(when))).map(nameOfWhen)
    const which = its.length === starts.length ? 'its whens' : 'these'
    return sharedDiamond('or', names.join('\n'), {
      says: `or: any one of ${which} starts it, trigger.event saying which: ${names.join(', ')}`,
      needs: its.map(({ id }) => id),
      on,
    })
  }

  /** Made once for all that it serves. */
  function sharedDiamond(
    slot: 'or' | 'if',
    serves: string,
    draft: Pick<Draft, 'says' | 'needs' | 'on'>,
  ): string {
    const key = `${slot} ${serves}`
    const sharedId = diamonds.get(key)
    if (sharedId) return sharedId
    const id = `${slot}-${drafts.filter((other) => other.slot === slot).length + 1}`
    diamonds.set(key, id)
    drafts.push({ ...diamond(slot), id, ...draft })
    return id
  }

  function runsOnlyOn(id: string, events: string[]) {
    return draftOf(id)?.on.every((key) => events.includes(key)) ?? false
  }

  function draftOf(id: string) {
    return [...starts, ...drafts].find((draft) => draft.id === id)
  }
}

function diamond(slot: string) {
  return { kind: 'engine', word: slot, slot, diamond: true } as const
}

/** What reads the program’s input follows the step where it starts. */
function from(start: string, ids: string[]): string[] {
  return distinct(ids.map((id) => (id === INPUT ? start : id)))
}

function distinct(ids: string[]): string[] {
  return [...new Set(ids)]
}
