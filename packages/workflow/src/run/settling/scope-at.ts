import type { GraphLoop } from '../../graph.ts'
import { type ItemPath, keyAt } from '../item-path.ts'
import type { ValueScope } from '../types.ts'
import type { RunUnderWay } from '../under-way.ts'

/** What can be read at one item of these loops. */
export function scopeAt(
  { params, lists, results, plan }: RunUnderWay,
  loops: readonly GraphLoop[],
  path: ItemPath,
): ValueScope {
  const items = loops.map(({ id, item }, depth) => {
    const list = lists.get(keyAt(id, path.slice(0, depth)))
    return [id, { name: item, value: list?.[path[depth] ?? -1] }] as const
  })
  return {
    params,
    items: new Map(items),
    result: (id) => results.read(keyAt(id, path.slice(0, plan.depthOf(id))), id),
  }
}
