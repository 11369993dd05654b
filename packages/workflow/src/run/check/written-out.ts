import { type GraphValue, own, type WorkflowGraph } from '../../graph.ts'

/**
 * Whether a value stands in the program itself, where the person can read it: what a run read, or
 * was given, is no part of it. `params` are those of the run.
 */
export function isWrittenOut(
  value: GraphValue,
  graph: Pick<WorkflowGraph, 'params' | 'loops'>,
  params: Record<string, unknown>,
): boolean {
  const areAll = (values: readonly GraphValue[]) =>
    values.every((each) => isWrittenOut(each, graph, params))

  switch (value.kind) {
    case 'literal':
      return true
    case 'param': {
      const param = graph.params.find(({ name }) => name === value.name)
      return param !== undefined && own(params, value.name) === param.fallback
    }
    case 'item': {
      const over = graph.loops.find(({ id }) => id === value.loop)?.over
      return over !== undefined && areAll([over])
    }
    case 'result':
      return false
    case 'text':
      return areAll(value.parts)
    case 'list':
      return areAll(value.items)
    case 'record':
      return areAll(Object.values(value.fields))
    case 'first':
      return areAll(value.values)
  }
}
