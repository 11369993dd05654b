import { existsSync } from 'node:fs'
import { present } from '#packages/contracts'
import { changedSinceKept, dropKept, putBack } from '../draw/kept-folder.ts'
import { writeTargets } from '../folder/targets.ts'
import { design, tellChanged } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { patch } from '../store/projects.ts'
import { lastVersions } from '../store/rows.ts'
import { HELPER_NAME } from '../texts.ts'
import type { DesignProject, Drawing } from '../types/project.ts'
import { dropOldPlaces } from './options.ts'
import { hasVersionSince } from './versions.ts'

/**
 * Undoes a draw that a restart cut. What can’t be done is logged and stops nothing else. Answers
 * the paths that were put back.
 */
export function undoQuit(project: DesignProject): string[] {
  const { drawing, name } = project
  if (!drawing) return []
  const { e } = design()
  const who = drawerName(drawing)
  const line = `The Tessary restarted while ${who} was drawing`

  // From its version’s commit on, a draw is complete: `sync` lists one that isn’t yet.
  const isComplete = hasVersionSince(project, drawing.started)
  const last = lastVersions(project.id, 1)[0]?.n
  let paths: string[] = []
  attempt(`design: ${name}: what the stopped draw changed wasn’t put back`, () => {
    if (project.kind === 'svg') hooks.endCutAsks(project)
    else if (!isComplete) paths = undoFiles(dirOf(project), drawing)
  })
  attempt(`design: ${name}: options of the stopped draw weren’t let go`, () => {
    dropOldPlaces(project)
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
  else if (lastVersions(project.id, 1)[0]?.n !== last) did = 'what had come by then is a version'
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
function drawerName({ drawer, by }: Drawing) {
  if (drawer && drawer !== 'builtin') return HELPER_NAME[drawer]
  return (
    by
      .replace(/ ·.*$/s, '')
      .replace(/ on your plan$/, '')
      .trim() || 'the writer'
  )
}

function undoFiles(dir: string, drawing: Drawing): string[] {
  const { touched = [], made = [], before, targets, turn } = drawing
  if (!existsSync(dir)) return []
  if (targets) writeTargets(dir, targets)
  if (!turn) return []
  // The drawer’s own list is as old as the last step that it finished.
  const changed = changedSinceKept(dir, turn, before)
  const paths = [...new Set([...touched, ...changed])].sort()
  putBack(dir, turn, present({ paths, made: new Set([...made, ...changed]), before }))
  dropKept(dir, turn)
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
