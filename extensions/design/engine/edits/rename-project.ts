import { existsSync } from 'node:fs'
import { badInput } from '#packages/contracts'
import { writeName } from '../folder/write-name.ts'
import { oneLine } from '../life/one-line.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { patch, touch } from '../store/projects.ts'
import { thingOfProject } from '../store/things.ts'
import type { DesignProject } from '../types/project.ts'

/** Gives a design another name. Its folder keeps its own. */
export function renameProject({ id }: DesignProject, to: string): DesignProject {
  const name = oneLine(to, 80)
  if (!name) throw badInput('A design needs a name.')
  const project = patch(id, { name }, false)
  const dir = dirOf(project)
  // The name that people see is the row’s: a folder that is elsewhere or locked keeps its own.
  if (existsSync(dir)) {
    try {
      writeName(project)
    } catch (error) {
      design().e.log(`design: the name ${name} couldn’t be written into its folder`, error)
    }
  }
  const { madeFor: from } = project
  design().e.things.add({ ...thingOfProject(project), ...(from ? { from } : {}) })
  return touch(project)
}
