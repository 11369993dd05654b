import type { GraphNode, NodeKind, WorkflowGraph } from '../../graph.ts'
import { counted, listed } from '../words.ts'
import { itemName, shownValue } from './shown.ts'

type Steps = Pick<WorkflowGraph, 'nodes' | 'loops'>

/** What is counted: the kinds, and the word for one and for more. */
const COUNTED: [kinds: NodeKind[], one: string, many: string][] = [
  [['llm'], 'completion', 'completions'],
  [['noul', 'choice', 'score'], 'judgement', 'judgements'],
  [['extract'], 'read of fields', 'reads of fields'],
  [['summarize'], 'summary', 'summaries'],
]

/** The most model work that one run can make, as a sentence. */
export function atMost(graph: Steps): string {
  const inLoop = (loop: string | null) => graph.nodes.filter((node) => node.loop === loop)
  const top = inLoop(null)
  const parts = [listed(tally(top)), ...eachItem(graph, top)]
  for (const { id } of graph.loops) {
    const nodes = inLoop(id)
    const work = listed([...tally(nodes), ...eachItem(graph, nodes)])
    if (work) parts.push(`${work}, for each ${itemName(graph, id)} of ${id}`)
  }
  const phrases = parts.filter((part) => part !== '')
  if (phrases.length === 0) return 'One run makes no completion and no judgement.'
  return `One run makes at most ${phrases.join('; ')}.`
}

function tally(nodes: readonly GraphNode[]): string[] {
  return COUNTED.flatMap(([kinds, one, many]) => {
    const count = nodes.filter((node) => kinds.includes(node.kind) && !scoresItems(node)).length
    return count > 0 ? [counted(count, one, many)] : []
  })
}

function eachItem(graph: Steps, nodes: readonly GraphNode[]): string[] {
  return nodes
    .filter(scoresItems)
    .map(({ items }) => `1 judgement for each of ${shownValue(graph, items)}`)
}

function scoresItems(node: GraphNode): node is ScoresItems {
  return node.kind === 'score' && node.items !== null
}

type ScoresItems = Extract<GraphNode, { kind: 'score' }> & {
  items: NonNullable<Extract<GraphNode, { kind: 'score' }>['items']>
}
