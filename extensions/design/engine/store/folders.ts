import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { shownPath } from '#packages/os'
import type { DesignProject } from '../types/project.ts'
import { design } from './design.ts'

/** The work folder that holds every design’s folder. */
export function root(): string {
  return design().h.files.work('Design').root
}

export function dirOf({ dir }: Pick<DesignProject, 'dir'>): string {
  return join(root(), dir)
}

export function cacheRoot(): string {
  return design().h.files.cache('design').root
}

/**
 * Refuses to write into a design whose folder was moved or is on a drive that isn’t there: that would
 * make a new one without its screens, and what the person made of these would go.
 */
export function needFolder(project: Pick<DesignProject, 'dir' | 'name'>) {
  const dir = dirOf(project)
  if (existsSync(dir)) return
  throw new TessaryError(`The folder of ${project.name} isn’t there.`, {
    fix: `Put it back: ${shownPath(dir)}.`,
    status: 409,
  })
}

/** What Design keeps of one design beside its folder: versions’ files, options, SVG work. */
export function cacheDir({ id }: Pick<DesignProject, 'id'>): string {
  return join(cacheRoot(), id)
}
