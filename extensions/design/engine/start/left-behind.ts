import { stoppedByQuit } from '../figma/figma-job.ts'
import { busy } from '../figma/progress.ts'
import { hasGit, isRepo } from '../git/git.ts'
import { pruneBefore } from '../git/keep.ts'
import { undoQuit } from '../life/undo-quit.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import type { DesignProject } from '../types/project.ts'

/**
 * Ends what a quit cut. A draw or an import whose job is still due is left to that job, which finds
 * its run interrupted and does the same.
 */
export function leftBehind() {
  const { e, projects } = design()
  const due = new Set(e.jobs.ofApp('design', { state: ['due', 'running'] }).map(({ id }) => id))
  const isLeft = (job?: string) => !job || !due.has(job)
  for (const project of projects.all()) {
    if (project.drawing && isLeft(project.drawing.job)) undoLeftBehind(project)
    if (project.figma && busy(project.figma) && isLeft(project.figma.job)) stoppedByQuit(project)
  }
  for (const run of e.runs.open()) {
    if (run.app === 'design' && run.function === 'design.task') e.runs.end(run.id, 'stopped')
  }
  if (hasGit()) dropSnapshots()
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
