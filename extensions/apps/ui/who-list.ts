import type { By } from '#packages/contracts'
import type { ModelList } from '#packages/parts/src/chat/index.ts'
import type { MakingPicks } from '../engine/types/making.ts'

/** Who can make an extension; whoever did its last turn goes on unless somebody else is picked. */
export function whoList({ models: list }: MakingPicks, by?: By): ModelList {
  const id = by && idOf(by)
  const row = list.models.find((one) => (one.id === id || one.run === id) && !one.off)
  if (!row) return list
  const effort = by?.effort ?? row.effort
  return { ...list, pick: effort ? { model: row.id, effort } : { model: row.id } }
}

/** As the list names a worker: "claude-code/opus", or a model’s run id. */
export function idOf({ helper, model = '' }: By): string {
  return helper && helper !== 'builtin' ? `${helper}/${model}` : model
}
