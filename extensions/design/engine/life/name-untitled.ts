import { present } from '#packages/contracts'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { nameFrom } from '../store/names.ts'
import { patch } from '../store/projects.ts'
import { thingOfProject } from '../store/things.ts'
import type { DrawAsk } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import type { ScreenRow } from '../types/rows.ts'

/** Names a design that began empty after its first request, unless the person has named it. */
export function nameUntitled(
  { id }: DesignProject,
  { request, see }: DrawAsk,
  added: Pick<ScreenRow, 'name'>[],
): void {
  const { e, projects } = design()
  const project = projects.get(id)
  if (project?.from !== 'empty' || !/^Untitled(?: \d+)?$/.test(project.name)) return

  const name = see?.length ? (added[0]?.name ?? 'From a picture') : nameFrom(request)
  const renamed = patch(id, { name }, false)
  const dir = dirOf(project)
  try {
    writeDesign(dir, { ...readDesign(dir), name })
  } catch (error) {
    e.log(`design: ${name}: its folder keeps the old name`, error)
  }
  e.things.add(present({ ...thingOfProject(renamed), from: renamed.madeFor }))
}
