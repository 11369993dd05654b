import { messageOf, present, roundUsd, usd } from '#packages/contracts'
import { wordsOf } from '../makers/failures.ts'
import { changeModel, dropModel, getModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { whenDiskReady } from '../models/when-disk-ready.ts'
import type { BadEnd, MakeContext } from '../types/make.ts'
import type { MakeStage } from '../types/model.ts'
import { failedWords } from './failed-words.ts'

/** Ends a make that failed or was stopped. At the engine’s close it writes nothing: it is taken up again. */
export function endBadly(ctx: MakeContext, end: BadEnd) {
  const { e, closed } = threed()
  if (closed.aborted) return
  const { id, signal, error } = end
  const state = signal.aborted || ctx.run.stopped() ? 'stopped' : 'failed'
  e.log(`threed: ${id} ${state}: ${wordsOf(error)}`)
  whenDiskReady(closed, () => writeEnd(ctx, end, state)).catch((failure) => {
    if (!closed.aborted) e.log(`threed: the end of ${id} couldn’t be written`, failure)
  })
}

function writeEnd({ run }: MakeContext, end: BadEnd, state: 'stopped' | 'failed') {
  const { e } = threed()
  const { id, task, fresh, spent, error } = end
  const model = getModel(id)
  const line =
    state === 'stopped'
      ? stoppedLine(fresh, spent)
      : `Couldn’t make it: ${failedWords(error, model?.making?.model)}`
  // Its record may have been written before the rest couldn’t be.
  const isOpen = model?.state === 'making' && model.making?.task === task
  if (isOpen && state === 'stopped' && fresh) dropModel(id)
  else if (isOpen) {
    changeModel(id, ({ versions, cost, making }) => ({
      state: versions.length > 0 ? 'ready' : state,
      line,
      cost: roundUsd(cost + spent),
      making: making && {
        ...making,
        stages: state === 'failed' ? withFailure(making.stages) : making.stages,
        ended: e.store.now(),
        line,
      },
    }))
  }

  const cost = spent > 0 ? roundUsd(spent) : undefined
  e.tasks.update(task, present({ state, summary: line, cost }))
  const detail = messageOf(error)
  const problem = detail === line ? { line } : { line, detail }
  e.runs.end(run.id, state, state === 'failed' ? { error: problem } : {})
  e.events.emit({ kind: 'signals' })
}

/** What failed between two stages is told of the next. */
function withFailure(stages: MakeStage[]): MakeStage[] {
  if (stages.some((stage) => stage.state === 'failed')) return stages
  const next = stages.findIndex((stage) => stage.state !== 'done')
  return stages.map((stage, at) => (at === next ? { ...stage, state: 'failed' } : stage))
}

function stoppedLine(fresh: boolean, spent: number) {
  const line = fresh ? 'Stopped. Nothing of it was kept.' : 'Stopped. The model is as it was.'
  return spent > 0 ? `${line} It still costs ${usd(spent)}.` : line
}
