import { design } from '../store/design.ts'
import type { DesignProject } from '../types/project.ts'

const KEPT = 'build.in'

/** Where the design was last sent to be built: "here", or a Code project’s id. */
export function buildIn({ id }: Pick<DesignProject, 'id'>): string | undefined {
  return lastPlaces()[id]
}

/** Whether Code was given the design’s own folder, where the real app may lie by now. */
export function isBuiltHere(project: DesignProject): boolean {
  return project.code !== undefined || buildIn(project) === 'here'
}

export function rememberIn(project: Pick<DesignProject, 'id'>, place: string) {
  if (buildIn(project) === place) return
  design().h.state.set(KEPT, { ...lastPlaces(), [project.id]: place })
}

/** By design; those of deleted ones stay. */
function lastPlaces() {
  return design().h.state.get<Record<string, string>>(KEPT, {})
}
