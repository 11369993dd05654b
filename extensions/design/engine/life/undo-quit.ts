import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { present } from '#packages/contracts'
import { writeTargets } from '../folder/targets.ts'
import { syncDesign } from '../generated/sync-design.ts'
import { tidy } from '../generated/tidy.ts'
import { changedFrom } from '../git/commit.ts'
import { beforeRef, dropBefore } from '../git/keep.ts'
import { restore } from '../git/restore.ts'
import { design, tellChanged } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { patch } from '../store/projects.ts'
import { HELPER_NAME } from '../texts.ts'
import type { DesignProject, Drawing } from '../types/project.ts'
import { dropPlaces } from './options.ts'
import { hasCutVersion } from './versions.ts'

/**
 * Undoes a draw that a restart cut. What can’t be done is logged and stops nothing else. Answers
 * the paths that were put back.
 */
export function undoQuit(project: DesignProject): string[] {
  const { drawing, name } = project
  if (!drawing) return []
  const { e } = design()
  const who = drawerOf(drawing)
  const line = `The Tessary restarted while ${who} was drawing`

  attempt(`design: ${name}: the helper left running wasn’t stopped`, () => {
    hooks.stopLeftOver(name, drawing, e.log)
  })
  // Cut between the commit and its row, a draw is complete: `sync` lists its version.
  const isComplete = hasCutVersion(project, drawing.started)
  let paths: string[] = []
  if (!isComplete) {
    attempt(`design: ${name}: what the stopped draw changed wasn’t put back`, () => {
      paths = putBack(dirOf(project), drawing)
    })
  }
  attempt(`design: ${name}: options of the stopped draw weren’t let go`, () => {
    dropPlaces(project, project.options?.id)
  })
  patch(project.id, { drawing: undefined }, false)

  endWork(drawing, line)
  attempt('design: the thread’s record wasn’t written', () => {
    const { turn, started, drawer } = drawing
    if (turn) hooks.threadStopped(project, present({ turn, started, by: drawer, who }))
  })
  let did = 'it hadn’t changed anything yet'
  if (paths.length > 0) did = `put back ${paths.length} of what it changed`
  if (isComplete) did = 'its version was made already'
  e.log(`design: ${name}: the Tessary restarted while ${who} was drawing; ${did}`)
  tellChanged(project.id)
  e.events.emit({ kind: 'signals' })
  return paths
}

function attempt(failure: string, work: () => void) {
  try {
    work()
  } catch (error) {
    design().e.log(failure, error)
  }
}

/** "Claude Code", or the model’s name from "Sonnet · paid". */
function drawerOf({ drawer, by }: Drawing) {
  if (drawer && drawer !== 'builtin') return HELPER_NAME[drawer]
  return (
    by
      .replace(/ ·.*$/s, '')
      .replace(/ on your plan$/, '')
      .trim() || 'the writer'
  )
}

function putBack(dir: string, drawing: Drawing): string[] {
  const { touched = [], made = [], before, targets, turn } = drawing
  if (!existsSync(dir)) return []
  // The drawer’s own list is as old as the last step that it finished.
  const changed = before ? changedFrom(dir, before).filter((path) => path.startsWith('src/')) : []
  const paths = [...new Set([...touched, ...changed])].sort()
  if (paths.length > 0) restore(dir, paths, new Set([...made, ...changed]), before)
  if (targets) writeTargets(dir, targets)
  if ((paths.length > 0 || targets) && existsSync(join(dir, 'design.json'))) {
    syncDesign(dir)
    tidy(dir)
  }
  if (turn) dropBefore(dir, beforeRef(turn))
  return paths
}

function endWork(drawing: Drawing, line: string) {
  const { runs, tasks } = design().e
  const run = drawing.run && runs.get(drawing.run)
  if (run && !runs.isEnded(run)) runs.end(run.id, 'stopped', { error: { line } })
  else if (run && run.state === 'interrupted') runs.update(run.id, { error: { line } })

  const task = drawing.task && tasks.get(drawing.task)
  if (task && task.state !== 'done' && task.state !== 'failed') {
    tasks.update(task.id, { state: 'stopped', summary: line })
  }
}
