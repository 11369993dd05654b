import { join } from 'node:path'
import { present, problemOf, TessaryError } from '#packages/contracts'
import { fewAtATime } from '#packages/engine'
import { pictureSizeIn } from '#packages/os'
import { writeAtomic } from '#packages/store'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import type { FigmaImport } from '../types/project.ts'
import type { RefFrame } from '../types/rows.ts'
import { framePicture } from './frame-picture.ts'
import type { FigmaRef } from './import-state.ts'
import type { ImportWork } from './import-work.ts'
import { inPictureQueue } from './picture-queue.ts'
import type { RunLines } from './run-lines.ts'

const BATCH = 60
const DOWNLOADS = 6

/** Fetches the pictures that are still awaited. A Stop leaves the rest for another go. */
export async function bringPictures(work: ImportWork) {
  const rows = work.rows().filter(({ pending }) => pending)
  if (rows.length === 0) return
  const batches = Math.ceil(rows.length / BATCH)
  let { figma } = work.change({ step: 'pictures', batch: 0, batches })
  let line: ReturnType<RunLines['doing']> | undefined

  try {
    for (let batch = 1; batch <= batches && !work.stopped(); batch++) {
      figma = work.change({ batch }).figma
      const frames = rows.slice((batch - 1) * BATCH, batch * BATCH)
      const addresses = await inPictureQueue(() => addressesOf(work, frames))
      line ??= work.doing(savingLine(figma))
      const save = async (row: FigmaRef) => {
        if (work.stopped()) return
        const picture = await savePicture(work, row, addresses.get(row.figma.node))
        figma = finishFrame(work, row, picture)
        line?.update(savingLine(figma))
      }
      await fewAtATime(frames, save, DOWNLOADS)
    }
  } finally {
    line?.done(savedLine(figma))
  }
  if (work.stopped()) {
    throw new TessaryError('Stopped.', { fix: 'Press Once more to bring in the rest.' })
  }
}

/** Where Figma put the frames’ pictures, by node. The Stop may have come while others were served. */
async function addressesOf(work: ImportWork, rows: FigmaRef[]) {
  if (work.stopped()) return new Map<string, string | null>()
  const { link } = work.project().figma
  const nodes = rows.map(({ figma }) => figma.node)
  const { frames } = await work.ask('figma.frames', { link, frames: nodes, scale: 1, links: true })
  return new Map(frames.map(({ id, url }) => [id, url]))
}

/** The fields that a frame’s row gets for the picture that came, or for none. */
async function savePicture(
  work: ImportWork,
  { id, figma }: FigmaRef,
  address: string | null | undefined,
): Promise<Partial<RefFrame>> {
  if (!address) return { missing: 'Figma sent no picture of this frame.' }
  let picture: Buffer
  try {
    picture = await framePicture(address)
  } catch (error) {
    const { line, detail = line } = problemOf(error)
    return { missing: `The picture didn’t arrive (${detail}).` }
  }
  const file = `refs/${id}.png`
  writeAtomic(join(dirOf(work.project()), file), picture)
  return { file, ...(figma.box ? {} : pictureSizeIn(picture)) }
}

function finishFrame(work: ImportWork, { id }: FigmaRef, picture: Partial<RefFrame>): FigmaImport {
  const { done, missing } = work.project().figma
  const { refs } = design()
  const row = refs.get(id)
  const came = picture.missing === undefined
  if (row) {
    const fresh = came ? { missing: undefined, sharp: undefined, rev: (row.rev ?? 0) + 1 } : {}
    refs.put(present({ ...row, ...fresh, ...picture, pending: undefined }))
  }
  return work.change({ done: done + 1, missing: missing + (came ? 0 : 1) }).figma
}

function savingLine({ done, total }: FigmaImport) {
  return `Saving the pictures: ${done} of ${total}`
}

function savedLine({ done, total, missing }: FigmaImport) {
  const rest = missing ? `; ${missing} didn’t come` : ''
  return `Saved ${done - missing} of ${total} pictures${rest}`
}
