import type { Run } from '#packages/contracts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Finds the id of the newest run of its own app that made a thing, such as "code:s1". */
export function runsByWhatTheyMade(n: FeatureState): (thing: string) => string | undefined {
  const { newest, catchUp } = making(n)
  catchUp()
  return (thing) => newest.get(thing)?.id
}

/**
 * Which run made what. No index tells it, and a phone lists its threads again at every event, so
 * all runs are read once, and from then on only those that are new or may have made more since.
 */
const making = perState(({ e: { runs } }: FeatureState) => {
  const newest = new Map<string, Pick<Run, 'id' | 'started'>>()
  const unfinished = new Set<string>()
  let last = 0

  runs.onReopened(({ id }) => unfinished.add(id))

  function take(run: Run) {
    const { id, app, started, made } = run
    if (runs.isEnded(run)) unfinished.delete(id)
    else unfinished.add(id)
    for (const thing of made) {
      const before = newest.get(thing.id)
      if (!thing.id.startsWith(`${app}:`) || (before && before.started > started)) continue
      newest.set(thing.id, { id, started })
    }
  }

  function catchUp() {
    const [end] = runs.query<{ last: number | null }>('select max(rowid) as last from @t')
    // They were cleared, and are counted from the start again.
    if ((end?.last ?? 0) < last) {
      newest.clear()
      last = 0
    }
    for (const id of unfinished) {
      const run = runs.get(id)
      if (run) take(run)
      else unfinished.delete(id)
    }
    const rows = runs.query<{ json: string }>(
      `select json from @t where rowid > ? and
       (state in ('working', 'waiting') or instr(json, '"made":[{') > 0) order by rowid`,
      last,
    )
    for (const { json } of rows) take(JSON.parse(json))
    last = end?.last ?? 0
  }

  return { newest, catchUp }
})
