import { type Caller, count, TessaryError } from '#packages/contracts'
import type { FigmaImport } from '../types/project.ts'
import { askFigma, type FigmaAnswers } from './ask-figma.ts'
import {
  changeImport,
  type FigmaDesign,
  type FigmaRef,
  importOf,
  importRows,
} from './import-state.ts'
import type { ImportStep } from './progress.ts'
import { type RunLines, runLines } from './run-lines.ts'

/**
 * One go at an import. Its design may be changed, binned or given another import during any wait, so
 * everything is read afresh, and a go whose import was replaced can’t write any more.
 */
export interface ImportWork extends RunLines {
  /** As it is now. Throws once it is in the bin. */
  project(): FigmaDesign
  /** The same, in the bin too: a restored design says how far its import came. */
  ended(): FigmaDesign
  change(fields: Partial<FigmaImport>): FigmaDesign
  rows(): FigmaRef[]
  /** Calls the connector and counts what it read of Figma. */
  ask<Name extends keyof FigmaAnswers>(name: Name, input: object): Promise<FigmaAnswers[Name]>
  /** What this go read of Figma, in words. */
  tally(): string
}

const STEP: Readonly<Record<keyof FigmaAnswers, ImportStep>> = {
  'figma.file': 'file',
  'figma.comments': 'comments',
  'figma.frames': 'pictures',
}

/** The connector’s refusals that reach no one. */
const UNASKED = /isn’t connected|isn’t a Figma file link|Say which frames/

export function importWork(id: string, run?: string): ImportWork {
  const caller: Caller = { origin: 'app', app: 'design', ...(run ? { run } : {}) }
  const reads: Record<ImportStep, number> = { file: 0, comments: 0, pictures: 0 }
  const begun = importOf(id).figma

  function ended() {
    const current = importOf(id)
    if (current.figma.started === begun.started && current.figma.run === begun.run) return current
    throw new TessaryError('Another import took its place.', { status: 409 })
  }

  function project() {
    const current = ended()
    if (!current.deleted) return current
    const fix = 'Press Once more to bring in the rest.'
    throw new TessaryError('The design was in the bin.', { fix, status: 404 })
  }

  function countReads(step: ImportStep, requests: number) {
    reads[step] += requests
    const current = project()
    changeImport(current, { calls: current.figma.calls + requests })
  }

  return {
    ...runLines(run),
    project,
    ended,
    change: (fields) => changeImport(project(), fields),
    rows: () => importRows(project()),
    async ask(name, input) {
      let requests = 1
      try {
        const answer = await askFigma(name, input, caller)
        if ('calls' in answer) requests = answer.calls ?? 1
        return answer
      } catch (error) {
        if (error instanceof TessaryError && UNASKED.test(error.line)) requests = 0
        throw error
      } finally {
        if (requests > 0) countReads(STEP[name], requests)
      }
    },
    tally: () => tallyOf(reads),
  }
}

function tallyOf({ file, comments, pictures }: Record<ImportStep, number>) {
  const all = file + comments + pictures
  if (all === 0) return 'Nothing new asked of Figma'
  const parts = [
    file && 'the file',
    comments && 'the comments',
    pictures && `${pictures === 1 ? 'one' : pictures} for the pictures`,
  ]
  return `${count(all, 'Figma read')} this time: ${parts.filter(Boolean).join(', ')}`
}
