import { type GraphValue, own } from '../graph.ts'
import type { CompileContext, RuleOuts, SuggestedOut } from './context.ts'
import { writtenArgs, writtenIn } from './written.ts'

const SHAPES = ['label', 'into', 'field', 'hide', 'needsYou']

/** What an Inbox rule would do, as it is shown before the person approves it. */
export function outsOf({ nodes, known }: Pick<CompileContext, 'nodes' | 'known'>): RuleOuts {
  return {
    shapes: [...new Set(nodes.map(({ kind }) => kind).filter((kind) => SHAPES.includes(kind)))],
    suggests: nodes.flatMap((node): SuggestedOut[] => {
      if (node.kind !== 'suggest') return []
      const { action } = node
      if (action.kind === 'call') return [callOut(action)]
      return [action.kind === 'react' ? reactOut(action.emoji) : { kind: 'reply' }]
    }),
    sends: nodes.flatMap((node): SuggestedOut[] => {
      if (node.kind === 'reply') return [{ kind: 'reply' }]
      if (node.kind === 'react') return [reactOut(node.emoji)]
      if (node.kind !== 'call' || !own(known.functions, node.function)?.changes) return []
      return [callOut(node)]
    }),
  }
}

function callOut(call: { function: string; args: Record<string, GraphValue> }): SuggestedOut {
  return { kind: 'call', function: call.function, args: writtenArgs(call.args) }
}

function reactOut(emoji: GraphValue): SuggestedOut {
  const literal = writtenIn(emoji)?.value
  return typeof literal === 'string' ? { kind: 'react', emoji: literal } : { kind: 'react' }
}
