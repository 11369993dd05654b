import { z } from 'zod'
import { messageOf, type Thing } from '#packages/contracts'
import { addFromLibrary, addModel, libraryFile } from '../edits/from-apps.ts'
import { readDesign } from '../folder/design-file.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { isReact, projectsAll } from '../store/rows.ts'

/** What may come with a thing that is sent to Design. */
export const TAKE = z
  .object({
    project: z.string().optional(),
    /** A 3D model stays linked to its app. */
    live: z.boolean().optional(),
    about: z.string().optional(),
  })
  .catch({})

/** Takes a thing of another app into a design’s assets: the one named, else the newest. */
export async function take(
  thing: Thing,
  { project: named, live, about }: z.output<typeof TAKE>,
): Promise<{ said: string; open: string }> {
  const designs = projectsAll().filter(isReact)
  const project = designs.find(({ id }) => id === named) ?? designs[0]
  if (!project) {
    const line = 'Start a design first. Then a picture can go on a screen.'
    return { said: line, open: '#/design' }
  }
  const place = `#/design/${project.id}`
  const open = `${place}/system`
  const whose = `In ${project.name}’s assets as`
  if (thing.app === 'threed' && live) {
    try {
      const { v, asset } = await addModel(project, thing.id)
      const line = v
        ? `${whose} ${asset.name}, live (v${v.n}). Ask for it on a screen.`
        : `${asset.name} is in ${project.name}’s assets, live, already. Ask for it on a screen.`
      return { said: line, open }
    } catch (error) {
      return { said: messageOf(error), open }
    }
  }
  if (!(await libraryFile(thing.id))) {
    design().e.log(`design: ${thing.id} was sent to ${project.name} without a file`)
    const line = `Ask for “${thing.title}” on a screen of ${project.name}, and Design draws it in.`
    return { said: line, open: place }
  }
  const { n } = await addFromLibrary(project, thing.id, about)
  const name = readDesign(dirOf(project)).assets?.at(-1)?.name ?? thing.title
  return { said: `${whose} ${name} (v${n}). Ask for it on a screen.`, open }
}
