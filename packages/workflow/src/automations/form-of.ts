import { present } from '#packages/contracts'
import { type GraphParam, type GraphValue, own, type WorkflowGraph } from '../graph.ts'
import type { WorldFn } from '../run/types.ts'
import type { FormParam } from '../types.ts'

/** A program’s params as a form asks for them: what a param is goes by where it is used. */
export function formOf(graph: WorkflowGraph, functions: Record<string, WorldFn>): FormParam[] {
  return graph.params.map((param) => {
    const { name, description, list, fallback } = param
    const uses = graph.nodes.flatMap((node) => {
      if (node.kind !== 'call') return []
      const params = own(functions, node.function)?.params ?? {}
      return Object.entries(node.args)
        .filter(([, value]) => isWhole(value, param))
        .flatMap(([arg]) => own(params, arg) ?? [])
    })
    const type = uses
      .map((use) => use.type)
      .findLast((each) => each === 'number' || each === 'boolean')
    const oneOf = uses.findLast((use) => use.oneOf)?.oneOf
    return present({ name, description, list, fallback, type: type ?? typeOf(param), oneOf })
  })
}

function isWhole(value: GraphValue, { name }: GraphParam): boolean {
  return value.kind === 'param' && value.name === name && value.path.length === 0
}

function typeOf({ list, fallback }: GraphParam): FormParam['type'] {
  const sample = Array.isArray(fallback) ? fallback[0] : fallback
  if (typeof sample === 'number') return list ? 'number[]' : 'number'
  if (typeof sample === 'boolean' && !list) return 'boolean'
  return list ? 'string[]' : 'string'
}
