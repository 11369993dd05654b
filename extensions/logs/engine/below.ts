import type { Run } from '#packages/contracts'
import { logs } from './bound.ts'

/** What a sum over a family of runs needs of each. */
export type Kin = Pick<Run, 'id' | 'parent' | 'cost'>

/** What lies under a run, at any depth. */
export interface Below {
  runs: number
  /** US dollars. */
  usd: number
}

/** Everything under these runs: one read, however many there are and however deep they go. */
export function kinBelow(tops: readonly Pick<Run, 'id'>[]): Kin[] {
  return logs().e.runs.query<Kin>(
    `select id, parent, json_extract(json, '$.cost') as cost from @t where id in (
       with recursive below(id) as (
         select run.id from json_each(?) as top join @t as run on run.parent = top.value
         union select run.id from below join @t as run on run.parent = below.id)
       select id from below)`,
    JSON.stringify(tops.map(({ id }) => id)),
  )
}

/** Tells what lies under a run, of whose family `kin` holds everyone. */
export function sumsBelow(kin: readonly Kin[]): (id: string) => Below {
  const children = Map.groupBy(kin, ({ parent }) => parent)
  const sums = new Map<string, Below>()

  return function below(id) {
    const summed = sums.get(id)
    if (summed) return summed
    const sum: Below = { runs: 0, usd: 0 }
    for (const child of children.get(id) ?? []) {
      const { runs, usd } = below(child.id)
      sum.runs += 1 + runs
      sum.usd += (child.cost ?? 0) + usd
    }
    sums.set(id, sum)
    return sum
  }
}
