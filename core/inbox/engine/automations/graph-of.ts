import type { DeclaredEvent } from '#packages/engine'
import type { WorkflowGraph } from '#packages/workflow'
import { notHereYet } from '../not-here-yet.ts'
import type { When } from './events.ts'

/** A program as a picture: boxes in columns and lanes, and the lines between them. */
export interface GraphPicture {
  steps: {
    id: string
    kind: 'connector' | 'model' | 'helper' | 'memory' | 'engine'
    mark?: string
    word: string
    slot: string
    says: string
    diamond?: true
    col: number
    lane: number
  }[]
  joins: { from: string; to: string }[]
}

/** `defaults`: the models that steps use when they name none. */
export function graphOf(
  _graph: WorkflowGraph,
  _whens: When[],
  _defaults: { llm?: string; code?: Record<string, { model: string | null }> },
  _events?: Record<string, DeclaredEvent>,
): GraphPicture {
  return notHereYet('graphOf')
}
