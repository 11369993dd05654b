import { inWords } from '#packages/contracts'
import { CODE_FUNCTION, type GraphNode, type GraphValue, HELPERS } from '../../graph.ts'
import type { ItemPath } from '../item-path.ts'
import type { Lacking } from '../settling/waiting.ts'
import type { ValueScope } from '../types.ts'
import type { RunUnderWay } from '../under-way.ts'
import { valueAt } from '../values.ts'
import { hold, holdCall, holdModel, holdScript } from './hold.ts'
import { readsOf } from './reads.ts'

/**
 * What a step of a dry run would do once what it waits for is there, which was held back. Only a
 * step that asks, calls or runs something is an act of its own here. Without a scope it is held
 * once for a whole loop.
 */
export function holdBehind(
  run: RunUnderWay,
  node: GraphNode,
  path: ItemPath,
  lacking: readonly Lacking[],
  scope?: ValueScope,
): string {
  const at = { run, path }
  const after = [
    `, after ${inWords(lacking.map(({ id }) => id))}`,
    scope ? '' : ', for each item',
    node.when.length > 0 ? ', if its condition holds' : '',
  ].join('')

  switch (node.kind) {
    case 'llm':
    case 'noul':
    case 'choice':
    case 'score':
    case 'extract':
    case 'summarize':
      return holdModel(at, node, after)
    case 'call': {
      const args = Object.entries(node.args).map(([name, value]) => [name, previewOf(value, scope)])
      return holdCall(at, node, Object.fromEntries(args), after)
    }
    case 'run':
      return holdScript(at, node, (script) => `would run ${script}${after}`)
    case 'code': {
      const { id, helper, project } = node
      const would = `would start ${HELPERS[helper]} in ${project}${after}`
      const args = { helper, project }
      return hold(at, { kind: 'call', node: id, function: CODE_FUNCTION, args, would })
    }
    case 'compute':
      return `would work it out${after}`
    default:
      return `would ${node.kind}${after}`
  }
}

/** An argument as far as it is known: what isn’t yet is shown by what it reads. */
function previewOf(value: GraphValue, scope: ValueScope | undefined): unknown {
  const reads = readsOf([value])
  const unread = `(${reads.join(', ')})`
  if (!scope && reads.length > 0) return unread
  try {
    return valueAt(value, scope ?? NOTHING_READ)
  } catch {
    return unread
  }
}

const NOTHING_READ: ValueScope = {
  params: {},
  items: new Map(),
  result(id) {
    throw new Error(`${id} isn’t read here`)
  },
}
