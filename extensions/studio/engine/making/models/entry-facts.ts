import { matchMode } from '../rules/modes.ts'
import { assignRoles } from '../rules/roles.ts'
import { FRAME_ROLES, slotCounts } from '../rules/slots.ts'
import type { MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { Accept, AcceptLimits, ModelEntry, TaskUse } from '../types/model.ts'
import type { InputRole, OutputKind } from '../types/records.ts'

export function useOf({ tasks }: ModelEntry, task: TaskId): TaskUse | undefined {
  return tasks.find((use) => use.task === task)
}

export function acceptOf({ accepts }: ModelEntry, kind: OutputKind): Accept | undefined {
  return accepts.find((accept) => accept.kind === kind)
}

export function limitsOf(entry: ModelEntry, kind: OutputKind): AcceptLimits {
  return acceptOf(entry, kind)?.limits ?? {}
}

/** The frames that it takes photos for. */
export function frameSlots(entry: ModelEntry): InputRole[] {
  return acceptOf(entry, 'image')?.roles.filter((role) => FRAME_ROLES.includes(role)) ?? []
}

export function takesRole({ accepts }: ModelEntry, role: InputRole): boolean {
  return accepts.some(({ roles }) => roles.includes(role))
}

/** The way in which it takes these; undefined also for what makes no video. */
export function videoModeOf(
  { video }: ModelEntry,
  task: TaskId,
  items: readonly MediaItem[],
): VideoMode | undefined {
  return video && matchMode(video.modes, task, slotCounts(items))
}

/** A role for each attachment, in their order. */
export function rolesFor(
  { accepts, video }: ModelEntry,
  task: TaskId,
  items: readonly MediaItem[],
): (InputRole | undefined)[] {
  return assignRoles(accepts, task, items, video?.modes)
}

export function promptOptional(entry: ModelEntry): boolean {
  return (acceptOf(entry, 'text')?.min ?? 0) === 0
}
