import { join } from 'node:path'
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

/** What Design keeps of one design beside its folder: versions’ files, options, SVG work. */
export function workOf({ id }: Pick<DesignProject, 'id'>): string {
  return join(cacheRoot(), id)
}
