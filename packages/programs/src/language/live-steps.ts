import { present } from '#packages/contracts'
import {
  type GraphLoop,
  type GraphNode,
  inputOf,
  type NodeRun,
  type NodeView,
  outputOf,
  type TraceLine,
  valueWords,
  type WorkflowGraph,
} from '#packages/workflow'
import { bareDoing, doing } from './doing.ts'

const GATHERING = 'Gathering each item'

/**
 * The steps of a running run as screens show them. It is told each line of the run’s trace once,
 * so that a look at a long run costs only what is new. Without a graph, because the program no
 * longer compiles, a step is known by its kind alone.
 */
export function liveSteps(
  graph: WorkflowGraph | undefined,
  says: (name: string) => string | undefined,
) {
  const nodes = new Map(graph?.nodes.map((node) => [node.id, node]))
  const loops = new Map(graph?.loops.map((loop) => [loop.id, loop]))
  /** By step and item, in the order started. */
  const views = new Map<string, NodeView>()

  /** What a step does and is given; undefined for one that the graph lacks. */
  function wordsOf(id: string) {
    const node = nodes.get(id)
    if (node) return { does: doing(node, says), input: inputOf(node) }
    const loop = loops.get(id)
    return loop && { does: GATHERING, input: eachOf(loop) }
  }

  return {
    tell(lines: readonly TraceLine[]) {
      for (const line of lines) {
        if (line.event === 'node_started') {
          const view = startedView(line, nodes.get(line.id), wordsOf(line.id))
          views.set(keyOf(line), view)
        } else if (line.event === 'node_ended') {
          views.set(keyOf(line.run), endedView(line.run, wordsOf(line.run.id)))
        }
      }
    },
    views: () => [...views.values()],
  }
}

type Words = Pick<NodeView, 'does' | 'input'> | undefined

function startedView(
  { id, item, at }: Extract<TraceLine, { event: 'node_started' }>,
  node: GraphNode | undefined,
  words: Words = { does: GATHERING, input: '' },
): NodeView {
  return present<NodeView>({
    id,
    kind: node?.kind ?? 'each',
    function: node?.kind === 'call' ? node.function : undefined,
    item: fromOne(item),
    ...words,
    state: 'running',
    started: at,
    ms: 0,
    cost: 0,
    output: null,
  })
}

function endedView(
  run: NodeRun,
  words: Words = { does: run.kind === 'each' ? GATHERING : bareDoing(run.kind), input: '' },
): NodeView {
  const { id, kind, item, ended, reason, started, ms, cost, data, output, made, more } = run
  return present<NodeView>({
    id,
    kind,
    function: run.function,
    item: fromOne(item),
    ...words,
    state: ended,
    reason,
    started,
    ms,
    cost,
    output: ended === 'done' ? outputOf(data, output, made, more) : null,
  })
}

function eachOf({ item, over }: GraphLoop): string {
  return `each ${item} of ${valueWords(over)}`
}

function keyOf({ id, item }: { id: string; item?: number[] }): string {
  return [id, ...(item ?? [])].join('#')
}

/** Runs count items from 0, people from 1. */
function fromOne(item: number[] | undefined): number[] | undefined {
  return item?.map((index) => index + 1)
}
