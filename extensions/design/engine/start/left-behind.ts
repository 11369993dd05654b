import { existsSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { endCutEdits } from '../edits/or-put-back.ts'
import { stoppedByQuit } from '../figma/figma-job.ts'
import { busy } from '../figma/progress.ts'
import { changedFrom } from '../git/commit.ts'
import { hasGit, isRepo } from '../git/git.ts'
import { pruneBefore } from '../git/keep.ts'
import { sync } from '../life/sync.ts'
import { undoQuit } from '../life/undo-quit.ts'
import { addVersion, hasVersions, keepUncommitted } from '../life/versions.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import { isReact } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'

const SHOT = /^\.shot-.*\.html$/

/**
 * Ends what a quit cut. A draw or an import whose job is still due is left to that job, which finds
 * its run interrupted and does the same.
 */
export function leftBehind() {
  const { e, projects } = design()
  const due = new Set(e.jobs.ofApp('design', { state: ['due', 'running'] }).map(({ id }) => id))
  const isLeft = (job?: string) => !job || !due.has(job)
  for (const project of projects.all()) {
    clearFolder(project)
    if (project.drawing && isLeft(project.drawing.job)) undoLeftBehind(project)
    if (project.figma && busy(project.figma) && isLeft(project.figma.job)) stoppedByQuit(project)
  }
  for (const run of e.runs.open()) {
    if (run.app === 'design' && run.function === 'design.task') e.runs.end(run.id, 'stopped')
  }
  if (hasGit()) dropSnapshots()
}

/** What a kill left in a design’s folder: an edit half made, files half added, pages for pictures. */
function clearFolder(project: DesignProject) {
  const dir = dirOf(project)
  try {
    for (const name of readdirIn(dir)) {
      if (SHOT.test(name)) rmSync(join(dir, name), { force: true })
    }
    for (const name of readdirIn(join(dir, '.design'))) {
      if (name.startsWith('adding-')) rmSync(join(dir, '.design', name), { recursive: true })
    }
    if (isReact(project) && !project.drawing) undoCutEdits(project)
  } catch (error) {
    design().e.log(`design: ${project.name}: what a restart cut wasn’t cleared`, error)
  }
}

function undoCutEdits(project: DesignProject) {
  const dir = dirOf(project)
  if (!endCutEdits(dir, () => keepUncommitted(project))) return
  sync(project)
  const line = 'Put back what a restart cut'
  if (hasVersions(project)) addVersion(project, { files: changedFrom(dir), by: 'builtin', line })
  design().e.log(`design: ${project.name}: an edit that a restart cut was put back`)
}

function readdirIn(folder: string): string[] {
  return existsSync(folder) ? readdirSync(folder) : []
}

/** A design isn’t shown as being drawn for ever, also when undoing failed. */
function undoLeftBehind(project: DesignProject) {
  const { e, projects } = design()
  try {
    undoQuit(project)
  } catch (error) {
    e.log(`design: ${project.name}: the stopped draw wasn’t undone`, error)
  }
  if (projects.get(project.id)?.drawing) patch(project.id, { drawing: undefined }, false)
}

/** What was kept before draws of more than a day ago. */
function dropSnapshots() {
  const { e, projects } = design()
  const free = projects.all().filter(({ drawing }) => !drawing)
  for (const dir of new Set(free.map(dirOf))) {
    if (!isRepo(dir)) continue
    try {
      pruneBefore(dir)
    } catch (error) {
      e.log('design: old snapshots weren’t let go', error)
    }
  }
}
