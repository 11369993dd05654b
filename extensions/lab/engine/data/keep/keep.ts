import { badInput, inTurn, present, problemOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { indexExperiment } from '../../places/indexed.ts'
import { pileOf } from '../../places/place-records.ts'
import { mark } from '../../places/sessions.ts'
import { pileFor } from '../../places/workspace.ts'
import { toLibrary, toModels } from '../../shelf/hand-over.ts'
import { shelvesChanged } from '../../shelf/keep-cards.ts'
import { snapshot } from '../../snapshots/snapshots.ts'
import { lab } from '../../state/lab.ts'
import type { KeepAsk, Kept } from '../../types/keep.ts'
import { keepModel } from './keep-model.ts'
import { keepStep } from './keep-step.ts'
import { keepTable } from './keep-table.ts'
import { keepTool } from './keep-tool.ts'
import { noteKept } from './kept-notes.ts'

const WAYS = [
  ['model', keepModel],
  ['step', keepStep],
  ['table', keepTable],
  ['tool', keepTool],
] as const

/** Two at once could both find a name free. */
const turn = perEngine(inTurn)

/** Puts a model, a step, a table or a tool of an experiment onto its shelf. */
export async function keep(experiment: string, ask: KeepAsk): Promise<Kept> {
  pileFor(experiment)
  // Agents send fields empty that they don’t need.
  const ways = WAYS.filter(([what]) => (ask[what] ?? '') !== '')
  const [way] = ways
  if (!way || ways.length > 1) {
    throw badInput('Keep one thing at a time: a model, a step, a table or a tool.')
  }
  const [what, keepIt] = way
  return turn()(async () => {
    try {
      const thing = await keepIt(experiment, ask)
      await tellOthers(experiment, thing)
      return thing
    } catch (error) {
      const line = `Couldn’t keep ${ask.name.trim() || `the ${what}`}: ${problemOf(error).line}`
      mark(experiment, 'lab.line', line, { failed: 'keep' })
      lab().log(`lab: ${experiment}: ${line}`)
      throw error
    }
  })
}

/** It is on its shelf by now: what fails here is only logged, or it would be kept a second time. */
async function tellOthers(experiment: string, thing: Kept) {
  const { root, log, closed } = lab()
  const { kind, name, line, file, path } = thing
  const call = present({ kind, name, function: thing.function, path })
  const steps = [
    () => noteKept(pileOf(root, experiment), present({ kind, name, at: lab().now(), file })),
    shelvesChanged,
    () => (kind === 'model' ? toModels() : undefined),
    () => (kind === 'data' ? toLibrary([name]) : undefined),
    () => snapshot(pileOf(root, experiment), `Lab: kept ${name}`),
    () => indexExperiment(experiment),
    () => mark(experiment, 'lab.line', line, { kept: call }),
  ]
  for (const step of steps) {
    try {
      await step()
    } catch (error) {
      log(`lab: ${experiment}: ${name} is on its shelf, but not all was done after it`, error)
    }
    if (closed.aborted) return
  }
  log(`lab: ${experiment}: ${line}`)
}
