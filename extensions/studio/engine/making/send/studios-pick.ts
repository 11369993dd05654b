import { acceptOf, rolesFor } from '../models/entry-facts.ts'
import { reachableModes } from '../rules/modes.ts'
import { slotCounts } from '../rules/slots.ts'
import type { MakingPart, MediaItem, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { OutputKind } from '../types/records.ts'
import { rankFor } from './rank-for.ts'

/** The first in order that takes what is attached and has a price, else the first that comes near. */
export function studiosPick(
  part: MakingPart,
  models: readonly ModelEntry[],
  kinds: readonly OutputKind[],
): ModelEntry | undefined {
  const rows = rankFor(part, models, kinds)
  const fitting = rows.filter(({ model, task }) => takesAll(model, task, kinds))
  return (fitting.find(({ cost }) => cost !== null) ?? fitting[0] ?? rows[0])?.model
}

/** Whether it has room for them, together too. */
function takesAll(model: ModelEntry, task: TaskId, kinds: readonly OutputKind[]): boolean {
  // Only what is said in a clip is written down.
  const sent = kinds.map((kind) => (task === 'transcript' && kind === 'video' ? 'audio' : kind))
  const hasRoom = sent.every((kind) => {
    const most = acceptOf(model, kind)?.max ?? 0
    return kind === 'text' || sent.filter((other) => other === kind).length <= most
  })
  if (!hasRoom || !model.video) return hasRoom
  const items = sent.map((kind): MediaItem => ({ kind }))
  const roles = rolesFor(model, task, items)
  const placed = items.map((item, at) => ({ ...item, role: roles[at] }))
  return reachableModes(model.video.modes, task, slotCounts(placed)).length > 0
}
