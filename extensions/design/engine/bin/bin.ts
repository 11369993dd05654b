import { missing, present } from '#packages/contracts'
import { design } from '../store/design.ts'
import { patch, touch } from '../store/projects.ts'
import { thingOfProject } from '../store/things.ts'
import type { DesignProject } from '../types/project.ts'
import { deleteThing, GOING } from './delete-thing.ts'
import { notDrawn } from './not-drawn.ts'

const DAY = 86_400_000

/** Puts a design in the bin, from where it can be restored for a day. */
export function binProject({ id }: DesignProject): DesignProject {
  return patch(id, (current) => {
    notDrawn(current)
    return { deleted: design().e.store.now() }
  })
}

export function restoreProject(id: string): DesignProject {
  const project = design().projects.get(id)
  if (!project?.deleted || project.deleted === GOING) throw missing('That design isn’t in the bin.')
  return touch(present<DesignProject>({ ...project, deleted: undefined }))
}

/** Deletes for good what has been in the bin for over a day. One that can’t be stays there. */
export async function emptyBin(now = design().e.store.now()): Promise<void> {
  const { e, projects } = design()
  const isOld = (project: DesignProject | null) => (project?.deleted ?? now) < now - DAY
  const failures: unknown[] = []
  for (const { id } of projects.all().filter(isOld)) {
    // It may have been restored while others were deleted.
    const project = projects.get(id)
    if (!project || !isOld(project)) continue
    const thing = thingOfProject(project)
    try {
      await deleteThing(thing)
      await e.things.remove(thing.id)
    } catch (error) {
      failures.push(error)
    }
  }
  if (failures.length > 0) throw failures[0]
}
