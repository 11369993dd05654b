import { existsSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { missing, present } from '#packages/contracts'
import { Clock, makeId } from '#packages/store'
import { renameProject } from '../edits/rename-project.ts'
import { design } from '../store/design.ts'
import { dirOf, root } from '../store/folders.ts'
import { freeDir, patch } from '../store/projects.ts'
import type { FigmaPlace, RefFrame } from '../types/rows.ts'
import type { FigmaDesign, FigmaRef } from './import-state.ts'
import type { ImportWork } from './import-work.ts'
import { type FigmaFile, type FigmaFrame, keepFile, keptRead } from './kept-files.ts'
import { frameLink } from './links.ts'
import { oneOr } from './progress.ts'

type PlacedFrame = FigmaFrame & { page: FigmaPlace['page'] }

/** Reads the file’s frames and gives each its place on the design’s canvas, still without a picture. */
export async function bringFile(work: ImportWork) {
  const file = await readFile(work)
  work.title(`Bringing in ${file.name} from Figma`)
  if (work.project().figma.fresh) nameAfter(work, file.name)

  const frames = wantedFrames(file, work.project().figma.frames)
  const there = new Map(work.rows().map((row) => [row.figma.node, row]))
  const { refs } = design()
  refs.batch(() => {
    for (const [order, frame] of frames.entries()) {
      refs.put(frameRow(work.project(), file, { ...frame, order }, there.get(frame.id)))
    }
  })
  const pages = new Set(frames.map(({ page }) => page.id)).size
  work.say(
    `Placed ${oneOr(frames.length, 'frame')} on the Canvas, by Figma page (${oneOr(pages, 'page')})`,
  )
  work.change({ file: file.name, total: frames.length, done: 0, missing: 0 })
}

async function readFile(work: ImportWork): Promise<FigmaFile> {
  const { key, link } = work.project().figma
  const lastRead = keptRead(key)
  if (lastRead) {
    const minutes = Math.round((Clock.now() - lastRead.at) / 60_000)
    const when = ['just now', 'a minute ago'][minutes] ?? `${minutes} minutes ago`
    work.say(`Used “${lastRead.file.name}” as read ${when}: no Figma call`)
    return lastRead.file
  }
  const file = await work.ask('figma.file', { link })
  keepFile(link, file)
  return file
}

/** A design made for the file takes its name. A draw at work in the folder keeps that where it is. */
function nameAfter(work: ImportWork, fileName: string) {
  const project = work.project()
  if (!project.drawing) {
    const dir = freeDir(fileName.slice(0, 60) || 'From Figma')
    const [from, to] = [dirOf(project), join(root(), dir)]
    if (existsSync(from)) {
      renameSync(from, to)
      try {
        patch(project.id, { dir })
      } catch (error) {
        // The design would be without its folder.
        renameSync(to, from)
        throw error
      }
    }
  }
  renameProject(work.project(), fileName.slice(0, 80) || 'From Figma')
  work.change({ fresh: undefined })
}

function wantedFrames({ pages }: FigmaFile, asked?: string[]): PlacedFrame[] {
  const all = pages.flatMap(({ id, name, frames }) =>
    frames.map((frame) => ({ ...frame, page: { id, name } })),
  )
  const askedFrames = asked
    ? all.filter(({ id, name }) => asked.includes(id) || asked.includes(name))
    : all
  if (askedFrames.length > 0) return askedFrames
  throw asked
    ? missing('None of those frames are in the file.', 'Pick frames from the list.')
    : missing(
        'This file has no frames to bring in.',
        'Check the link is to the file with the frames.',
      )
}

/** `was` is the row that the same frame has from an earlier import. */
function frameRow(
  { id: project, figma }: FigmaDesign,
  file: FigmaFile,
  { order, ...frame }: PlacedFrame & { order: number },
  was?: FigmaRef,
): RefFrame {
  const id = was?.id ?? makeId('rf')
  const { x, y, name, section, page } = frame
  const box = x !== undefined && y !== undefined ? { x, y } : undefined
  return present<RefFrame>({
    id,
    project,
    name,
    from: 'figma',
    file: `refs/${id}.png`,
    w: pixels(frame.w ?? was?.w ?? 1440),
    h: pixels(frame.h ?? was?.h ?? 960),
    figma: present({
      link: frameLink(figma.key, frame),
      file: figma.key,
      node: frame.id,
      fileName: file.name,
      page,
      section,
      box,
    }),
    comments: was?.comments ?? [],
    page: was?.page,
    order,
    pending: true,
    rev: was?.rev,
    at: was?.at ?? figma.started,
  })
}

const pixels = (length: number) => Math.max(1, Math.round(length))
