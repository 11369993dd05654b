import { join } from 'node:path'
import { writeAtomic } from '#packages/store'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { touch } from '../store/projects.ts'
import type { RefFrame } from '../types/rows.ts'
import { askFigma } from './ask-figma.ts'
import { framePicture } from './frame-picture.ts'
import { inPictureQueue } from './picture-queue.ts'
import { busy } from './progress.ts'

/**
 * Fetches a frame’s picture again at twice the scale, as the person’s press. One that can’t get
 * sharper now stays as it is; undefined when there is no such frame.
 */
export async function sharpen(project: string, ref: string): Promise<RefFrame | undefined> {
  const { refs } = design()
  if (!blurred(project, ref)) return refs.get(ref) ?? undefined
  const address = await inPictureQueue(() => sharpAddress(project, ref))
  const picture = address && (await framePicture(address))
  const current = blurred(project, ref)
  if (!picture || !current) return refs.get(ref) ?? undefined

  const file = `refs/${ref}@2x.png`
  writeAtomic(join(dirOf(current.design), file), picture)
  const row = refs.put({ ...current.row, file, sharp: true, rev: (current.row.rev ?? 0) + 1 })
  touch(current.design)
  return row
}

async function sharpAddress(project: string, ref: string) {
  const figma = blurred(project, ref)?.row.figma
  if (!figma) return undefined
  const input = { link: figma.link, frames: [figma.node], scale: 2, links: true }
  const { frames } = await askFigma('figma.frames', input, { origin: 'button', user: true })
  return frames.find(({ id }) => id === figma.node)?.url
}

/** The frame with its design, as they are now, when its picture can get sharper. */
function blurred(project: string, ref: string) {
  const { projects, refs } = design()
  const owner = projects.get(project)
  const row = refs.get(ref)
  if (!owner || row?.project !== project || row.from !== 'figma' || !row.figma) return undefined
  if (row.pending || row.missing || row.sharp) return undefined
  return owner.figma && busy(owner.figma) ? undefined : { design: owner, row }
}
