import { z } from 'zod'
import type { Judge, JudgeQuestion, Summarise } from '#packages/agent'
import { runHandle } from '#packages/functions'
import type { JevAnswer, JevQuestion } from '#packages/jev'
import type { NotedRun } from '#packages/llm'
import { HOUSE_PROVIDER } from '#packages/models'
import type { Runs } from '#packages/runs'
import type { Engine } from '../types/engine.ts'

/*
 * The models that a turn asks beside its worker’s. Each is charged to the turn’s run as its own
 * provider’s, so that the run goes on naming the worker’s.
 */

const SUMMARY = z.object({ summary: z.string() })
const SUMMARY_MOST = 1500

export interface Payer {
  /** Whose work it is. */
  app: string
  run: string
  signal: AbortSignal
}

/** Writes the summaries that a long session is folded into. */
export function summariserFor(
  { llm, runs }: Pick<Engine, 'llm' | 'runs'>,
  { app, run, signal }: Payer,
): Summarise {
  return async (system, text) => {
    const { value, cost } = await llm.run('quick', { system, schema: SUMMARY }, text, {
      maxTokens: SUMMARY_MOST,
      for: { app, role: 'quick' },
      run: besideWorker(runs, run),
      signal,
    })
    return { text: value.summary, cost }
  }
}

export function judgeFor(
  { jev, models, runs }: Pick<Engine, 'jev' | 'models' | 'runs'>,
  { app, run, signal }: Payer,
): Judge {
  return {
    off() {
      const isThere = models.providers.get(HOUSE_PROVIDER)?.state === 'connected'
      return isThere ? undefined : 'No judge: connect OpenRouter'
    },
    async score(state, questions) {
      const jevQuestions = Object.entries(questions).map(
        ([key, one]) => [key, questionOf(one)] as const,
      )
      const { answers, cost } = await jev.many(state, Object.fromEntries(jevQuestions), {
        for: { app, role: 'judge' },
        run: besideWorker(runs, run),
        signal,
      })
      const scores = jevQuestions.map(([key, { type }]) => [key, scoreOf(type, answers[key])])
      return { scores: Object.fromEntries(scores), cost }
    },
  }
}

function besideWorker(runs: Runs, id: string): NotedRun {
  let by: string | undefined
  return {
    step: runHandle(id, { runs }).step,
    provider(name) {
      by = name
    },
    cost: (dollars) => runs.cost(id, dollars, by),
  }
}

function questionOf(question: JudgeQuestion): JevQuestion {
  const { instruction: instructions } = question
  return 'levels' in question
    ? { type: 'score', instructions, criteria: question.levels }
    : { type: 'noul', instructions, criteria: { true: question.yes, false: question.no } }
}

function scoreOf(type: JevQuestion['type'], answer: JevAnswer | undefined): number {
  if (answer?.type !== type) return 0
  if (answer.type === 'score') return answer.score
  return answer.type === 'noul' ? answer.noul : 0
}
