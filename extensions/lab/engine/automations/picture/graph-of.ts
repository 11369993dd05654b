import {
  boxesOf,
  columnsOf,
  type GraphPicture,
  isFolded,
  lanesOf,
  type PictureDraft,
  type ProgramTrigger,
  readsOf,
} from '#packages/programs'
import {
  chainOf,
  type GraphNode,
  type Guard,
  INPUT,
  inGuards,
  type WorkflowGraph,
} from '#packages/workflow'
import { conditionWord } from './condition-word.ts'
import { nodeBox } from './node-box.ts'
import { startStep } from './start-step.ts'

interface PictureOptions {
  /** Of steps that name none. */
  model?: string
  /** What a check held back, by the steps’ ids. */
  held?: ReadonlyMap<string, string>
}

/** A program as a picture of its steps. */
export function graphOf(
  graph: WorkflowGraph,
  trigger: ProgramTrigger | null,
  options: PictureOptions = {},
): GraphPicture {
  const drafts = [startStep(trigger), ...nodeDrafts(graph, options)]
  const columns = columnsOf(drafts)
  const lanes = lanesOf(drafts, columns, { even: true })
  return {
    steps: drafts.map(({ needs: _, ...step }) => ({
      ...step,
      col: columns.get(step.id) ?? 0,
      lane: lanes.get(step.id) ?? 0,
    })),
    joins: drafts.flatMap(({ id, needs }) => needs.map((need) => ({ from: need, to: id }))),
  }
}

/** A box for each step, after the diamonds of the conditions that it goes under. */
function nodeDrafts(graph: WorkflowGraph, { model, held }: PictureOptions): PictureDraft[] {
  const drafts: PictureDraft[] = []
  const diamonds = new Map<string, string>()
  const boxesBehind = boxesOf(graph)

  for (const node of graph.nodes) {
    if (isFolded(node)) continue
    const conditions = guardsOf(graph, node).map(diamondOf)
    const reads = sourcesIn(readsOf(graph, node))
    const needs = [...new Set([...reads, ...conditions])]
    drafts.push({ ...nodeBox(node, { model, held: held?.get(node.id) }), needs: orStart(needs) })
  }
  return drafts

  /** Steps under the same condition share its diamond. */
  function diamondOf(guard: Guard): string {
    const key = JSON.stringify(guard)
    const id = diamonds.get(key) ?? `if-${diamonds.size + 1}`
    if (diamonds.has(key)) return id
    diamonds.set(key, id)
    const word = conditionWord(guard)
    drafts.push({
      id,
      kind: 'engine',
      word,
      slot: 'if',
      says: `if (${word.slice(0, -1)}): it waits for what it reads`,
      diamond: true,
      needs: orStart(sourcesIn(inGuards([guard]))),
    })
    return id
  }

  function sourcesIn(ids: string[]): string[] {
    return boxesBehind(ids).filter((id) => id !== INPUT)
  }
}

/** The ifs around a step and around the loops that it is in, the outermost first. */
function guardsOf(graph: WorkflowGraph, { loop, when }: GraphNode): Guard[] {
  return [...chainOf(graph, loop).flatMap((outer) => outer.when), ...when]
}

function orStart(needs: string[]): string[] {
  return needs.length > 0 ? needs : [INPUT]
}
