import { badInput, isRecord, present } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { keepFile, keptFile } from '../figma/kept-files.ts'
import { sharpen } from '../figma/sharpen.ts'
import { design, tellChanged } from '../store/design.ts'
import { projectOf } from '../store/references.ts'
import { refsOf } from '../store/rows.ts'
import { act, idIn, listOf, out, press, textIf, textOf, write } from './frame.ts'

type FigmaFile = NonNullable<ReturnType<typeof keptFile>>

/** Figma files, and the frames and pictures that screens are drawn from. */
export function figmaRoutes(door: Door) {
  const refs = '/design/projects/:id/refs'
  door.post(`${refs}/:ref/sharp`, (c) => write(c, ({ id }) => sharpen(id, idIn(c, 'ref'))))
  door.post(`${refs}/:ref/delete`, (c) =>
    write(c, ({ id }) => {
      const { refs } = design()
      const ref = refs.get(idIn(c, 'ref'))
      if (ref?.project !== id) return
      refs.del(ref.id)
      tellChanged(id)
    }),
  )
  door.get(refs, (c) => {
    const project = projectOf(idIn(c))
    if (!project) return c.json(null)
    return c.json(refsOf(project.id).map(({ id, name }) => ({ id, name })))
  })

  door.post('/design/figma/file', async (c) => {
    const link = linkIn(await bodyOf(c))
    const { name, pages } = await fileBehind(link)
    return c.json({
      name,
      pages: pages
        .filter(({ frames }) => frames.length > 0)
        .map(({ id, name, frames }) => ({
          id,
          name,
          frames: frames.map(({ id, name }) => ({ id, name })),
        })),
    })
  })
  door.post('/design/figma/import', async (c) => {
    const body = await bodyOf(c)
    const frames = listOf(body.frames).map(textOf)
    const input = {
      link: linkIn(body),
      project: textIf(body.project) || undefined,
      frames: frames.length > 0 ? frames : undefined,
    }
    const { data, summary: said } = await press('design.import_figma', present(input))
    return c.json({ project: isRecord(data) ? (data.project ?? null) : null, said })
  })
  door.post('/design/projects/:id/figma/again', (c) => {
    const { id, figma } = projectOf(idIn(c)) ?? {}
    if (!figma) return c.json(out(idIn(c)))
    return act(c, 'design.import_figma', { link: figma.link, project: id, again: true })
  })
}

function linkIn({ link }: Record<string, unknown>): string {
  const address = textOf(link).trim()
  if (!address) throw badInput('Paste the link to a Figma file.')
  return address
}

async function fileBehind(link: string): Promise<FigmaFile> {
  const lastRead = keptFile(link)
  if (lastRead) return lastRead
  const { data } = await press('figma.file', { link })
  keepFile(link, data as FigmaFile)
  return data as FigmaFile
}
