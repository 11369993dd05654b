import { type FunctionResult, isRecord, type Job, problemOf } from '#packages/contracts'
import { design } from '../store/design.ts'
import { touch } from '../store/projects.ts'
import type { DesignProject } from '../types/project.ts'
import { importFile } from './import-file.ts'
import { changeImport, type FigmaDesign } from './import-state.ts'
import { importStep } from './progress.ts'

/** Handles the jobs of kind "design.figma": the import that a person pressed for, with its run. */
export async function figmaJob(payload: unknown, { run }: Pick<Job, 'run'>): Promise<void> {
  const { e, projects } = design()
  const id = isRecord(payload) ? String(payload.project) : ''
  const project = projects.get(id)
  if (!project?.figma) return
  const state = run && e.runs.get(run)?.state
  if (run && state !== 'working' && state !== 'waiting') return stoppedByQuit(project)

  try {
    const card = await importFile(id, run)
    if (run) endWell(run, card)
  } catch (error) {
    // The design says it too.
    if (run)
      e.runs.end(run, e.runs.isStopped(run) ? 'stopped' : 'failed', { error: problemOf(error) })
  } finally {
    e.events.emit({ kind: 'signals' })
    const current = projects.get(id)
    if (current) touch(current)
  }
}

/** Marks an import that a restart cut. */
export function stoppedByQuit(project: DesignProject) {
  const step = project.figma && importStep(project.figma)
  if (!step) return
  changeImport(project as FigmaDesign, {
    step: 'failed',
    error: {
      step,
      line: 'The Tessary closed while it was coming in.',
      fix: 'Press Once more to bring in the rest.',
    },
    ended: design().e.store.now(),
  })
}

function endWell(run: string, { made = [], summary = 'Brought in from Figma' }: FunctionResult) {
  const { runs } = design().e
  for (const thing of made) runs.made(run, thing)
  runs.update(run, { what: summary })
  runs.end(run, runs.isStopped(run) ? 'stopped' : 'worked')
}
