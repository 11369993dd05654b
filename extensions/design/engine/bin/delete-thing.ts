import { rm } from 'node:fs/promises'
import type { Thing } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { removeScreen } from '../edits/screens.ts'
import { forget } from '../render/bundles.ts'
import { design } from '../store/design.ts'
import { cacheDir, dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { patch } from '../store/projects.ts'
import { screenOf } from '../store/references.ts'
import { thingOfScreen } from '../store/things.ts'
import type { DesignProject } from '../types/project.ts'
import { codeIn, holdsOthersWork, isAtWork, takeOutOfCode, workedIn } from './in-code.ts'
import { notDrawn } from './not-drawn.ts'

/**
 * Since when a design is in the bin whose deletion has begun: part of it may be gone, so it can’t be
 * restored, and the next emptying ends what was cut off.
 */
export const GOING = 1

/** Deletes what a thing of Design’s stands for, for good. Pictures of screens stand for nothing. */
export async function deleteThing({ id, kind }: Pick<Thing, 'id' | 'kind'>): Promise<void> {
  if (kind === 'page') await deletePage(id)
  else if (kind !== 'project' || !(await deleteProject(id.replace(/^design:/, '')))) return
  design().e.events.emit({ kind: 'app', app: 'design', what: 'project' })
}

async function deletePage(thing: string) {
  const { e, projects, pages } = design()
  const row = screenOf(thing)
  const project = row && projects.get(row.project)
  if (project) {
    try {
      removeScreen(project, row.screen)
    } catch (error) {
      // The files of a design that is being drawn stay.
      e.log(`design: ${project.name}: ${row.name} stays in its folder`, error)
    }
  }
  for (const { id, project, page, name } of pages.all()) {
    if (thingOfScreen({ project, screen: page, name }).id === thing) pages.del(id)
  }
  if (row) await e.things.remove(thing)
}

/** What Code has of it. Where that can’t be told, or a session works there, it isn’t going after all. */
async function codeAtRest(project: DesignProject, stay: () => void) {
  try {
    const inCode = await codeIn(project)
    if (await isAtWork(inCode)) throw workedIn(project)
    return inCode
  } catch (error) {
    stay()
    throw error
  }
}

/** By design, while it is being deleted: the bin may be emptied meanwhile. */
const underWay = perEngine(() => new Map<string, Promise<boolean>>())

/** Answers whether there was one. */
async function deleteProject(id: string): Promise<boolean> {
  const deletions = underWay()
  const deletion = deletions.get(id) ?? deleteRows(id)
  deletions.set(id, deletion)
  try {
    return await deletion
  } finally {
    deletions.delete(id)
  }
}

/** The design’s row goes last, so that a deletion cut off can be repeated. */
async function deleteRows(id: string): Promise<boolean> {
  const { e, projects, screens, history, comments, states, refs, pages, versions } = design()
  const project = projects.get(id)
  if (!project) return false
  notDrawn(project)
  patch(id, { deleted: GOING }, false)
  const inCode = await codeAtRest(project, () => {
    patch(id, { deleted: project.deleted }, false)
  })

  const dir = dirOf(project)
  forget(dir)
  hooks.forgetSessions(id)
  const stays = holdsOthersWork(project, inCode)
  if (stays) e.log(`design: the folder of ${project.name} stays: Code built something there`)
  for (const folder of stays ? [cacheDir(project)] : [dir, cacheDir(project)]) {
    await rm(folder, { recursive: true, force: true, maxRetries: 3 })
  }
  if (!stays) await takeOutOfCode(inCode)
  projects.batch(() => {
    for (const table of [screens, history, comments, states, refs, pages, versions]) {
      for (const row of table.all("json_extract(json, '$.project') = ?", [id])) table.del(row.id)
    }
    projects.del(id)
  })

  const its = id.replace(/^pr-/, '')
  const begins = [`design:pg-${its}-`, `design:pic-${its}-`]
  for (const thing of e.things.byApp('design', -1)) {
    if (begins.some((start) => thing.id.startsWith(start))) await e.things.remove(thing.id)
  }
  return true
}
