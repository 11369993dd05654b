import { usd } from '#packages/contracts'
import { ModelLost } from '../makers/errors.ts'
import { wordsOf } from '../makers/failures.ts'
import { changeModel, getModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { MakeContext, StageKit } from '../types/make.ts'
import type { MakeStage, StageKey } from '../types/model.ts'
import { holdStages } from './hold-stages.ts'

export interface StagedMake {
  /** The model’s. */
  id: string
  task: string
  signal: AbortSignal
  /** US dollars spent before, on a make that is taken up again. */
  spentBefore?: number
}

/** What the stages of a make are told to. */
export function stagesOf(
  { run }: MakeContext,
  { id, task, signal, spentBefore = 0 }: StagedMake,
): StageKit {
  const { e, closed } = threed()
  let spent = spentBefore

  const stageOf = (key: StageKey) => getModel(id)?.making?.stages.find((stage) => stage.key === key)

  function mark(key: StageKey, patch: Partial<MakeStage>) {
    // After the close the make is as it was, to be taken up again.
    if (closed.aborted || !stageOf(key)) return
    changeModel(id, ({ making }) => ({
      making: making && {
        ...making,
        stages: making.stages.map((stage) => (stage.key === key ? { ...stage, ...patch } : stage)),
      },
    }))
    const isNews = patch.state === 'working' || patch.now !== undefined || patch.pct !== undefined
    const stage = isNews && stageOf(key)
    if (stage) e.tasks.update(task, { now: nowLine(stage) })
  }

  /** Each stage is charged once, also one that a restart cut off after it was. */
  function charge(key: StageKey, dollars: number | undefined) {
    if (dollars === undefined || stageOf(key)?.usd !== undefined) return undefined
    spent += dollars
    try {
      mark(key, { usd: dollars })
    } finally {
      // The work folder may be on a disk that is away.
      run.cost(dollars)
    }
    return dollars
  }

  return {
    signal,
    mark,
    spent: () => spent,

    async timed(key, words, work, costOf) {
      signal.throwIfAborted()
      const started = e.store.now()
      const secs = () => Math.round((e.store.now() - started) / 1000)
      const step = run.step(words)
      mark(key, { state: 'working', started })

      const result = await work().catch((error) => {
        if (closed.aborted) throw error
        const isStopped = signal.aborted
        // It was sent, and nobody told what it cost.
        if (isStopped || error instanceof ModelLost) charge(key, stageOf(key)?.about)
        mark(key, { state: isStopped ? 'stopped' : 'failed', secs: secs() })
        holdStages(id)
        step.failed(isStopped ? 'Stopped' : wordsOf(error), { secs: secs() })
        throw error
      })
      closed.throwIfAborted()

      const cost = costOf && charge(key, costOf(result) ?? stageOf(key)?.about)
      const took = Math.max(1, secs())
      mark(key, { state: 'done', secs: took, now: undefined })
      holdStages(id)
      step.done(cost === undefined ? words : `${words} · ${usd(cost)}`, { secs: took })
      return result
    },
  }
}

function nowLine({ label, now = label, pct }: MakeStage) {
  return pct === undefined ? now : `${now} ${pct} %`
}
