import { inSection, sectionDef, sectionTask } from '../rules/sections.ts'
import type { MakingPart, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { OutputKind } from '../types/records.ts'
import { useOf } from './entry-facts.ts'

/** What the model does for a part, given the kinds of the attachments; undefined when it can’t. */
export function taskFor(
  part: MakingPart,
  entry: ModelEntry,
  kinds: readonly OutputKind[] = [],
): TaskId | undefined {
  if (part.section) {
    const section = sectionDef(part.section)
    const model = { tasks: entry.tasks.map(({ task }) => task), modes: entry.video?.modes ?? [] }
    return section && inSection(section, model) ? sectionTask(section, model) : undefined
  }
  const wishes: TaskId[] = part.task ? [part.task] : []
  if (part.id === 't-describe') wishes.splice(0, 1, described(kinds), 'caption', 'vdesc')
  return wishes.find((task) => useOf(entry, task))
}

function described(kinds: readonly OutputKind[]): TaskId {
  if (kinds.includes('video')) return 'vdesc'
  return kinds.includes('audio') ? 'transcript' : 'caption'
}
