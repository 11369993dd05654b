import { type FunctionResult, problemOf } from '#packages/contracts'
import { design } from '../store/design.ts'
import { thingOfProject } from '../store/things.ts'
import { bringComments } from './bring-comments.ts'
import { bringFile } from './bring-file.ts'
import { bringPictures } from './bring-pictures.ts'
import { changeImport, type FigmaDesign } from './import-state.ts'
import { type ImportWork, importWork } from './import-work.ts'
import { FAILED, importProgress, importStep } from './progress.ts'

/**
 * Brings a Figma file’s frames into a design whose import has begun, and goes on where an earlier go
 * stopped. A failure is noted on the design before it is thrown.
 */
export async function importFile(project: string, run?: string): Promise<FunctionResult> {
  const work = importWork(project, run)
  try {
    const { figma } = work.change({ step: 'file', error: undefined, ended: undefined })
    if (figma.total === 0 || work.rows().length === 0) await bringFile(work)
    if (figma.comments === undefined && !figma.commentsWhy) await bringComments(work)
    await bringPictures(work)
    const brought = work.change({ step: 'done', ended: design().e.store.now() })
    work.say(work.tally())
    return cardOf(brought)
  } catch (error) {
    noteFailure(work, error)
    throw error
  }
}

function noteFailure(work: ImportWork, thrown: unknown) {
  try {
    const project = work.ended()
    const step = importStep(project.figma) ?? 'file'
    const { line, fix } = problemOf(thrown)
    const error = { step, line, ...(fix ? { fix } : {}) }
    changeImport(project, { step: 'failed', error, ended: design().e.store.now() })
    work.say(`${FAILED[step]}: ${line}${fix ? ` ${fix}` : ''}`, 'failed')
    work.say(work.tally())
  } catch {
    // The design is gone, or has another import: there is nowhere to note it.
  }
}

function cardOf(project: FigmaDesign): FunctionResult {
  const { id, figma } = project
  const { done, missing, comments = 0, calls } = figma
  return {
    ...(missing ? { state: 'partial' } : {}),
    summary: `Brought in ${importProgress(figma).line}`,
    made: [thingOfProject(project)],
    open: `#/design/${id}`,
    data: { project: id, frames: done - missing, missing, comments, calls },
  }
}
