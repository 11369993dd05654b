import { revOf } from '../folder/sources.ts'
import { dirOf } from '../store/folders.ts'
import { isReact, screensOf } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'
import type { SystemView } from '../types/system-view.ts'
import { EMPTY_SYSTEM, systemOf } from '../view/system/system-of.ts'

/** What a design’s screens share; nothing for a design of another kind. */
export function systemIn(project: DesignProject): SystemView {
  if (!isReact(project)) return EMPTY_SYSTEM
  const dir = dirOf(project)
  return systemOf(project, dir, screensOf(project.id), revOf(dir))
}
