import { mockMode } from '#packages/models'
import { studio } from '../../state/studio.ts'
import { chargeOf } from '../records/charge.ts'
import { toMillionth } from '../rules/to-millionth.ts'
import { aiLog } from '../services/request-log.ts'
import type { ModelEntry } from '../types/model.ts'
import type { MakingRequest } from '../types/records.ts'
import type { ProviderResult } from '../types/run.ts'
import { missedLine } from '../views/why-of.ts'
import { checkPrice } from './check-price.ts'
import { closeRunning } from './close-request.ts'
import { finishRequest } from './finish-request.ts'
import type { SavedOutputs } from './save-outputs.ts'
import { shortened } from './shortened.ts'
import type { EndStep } from './step.ts'

interface Done {
  result: ProviderResult
  saved: SavedOutputs
  model: ModelEntry
  step: EndStep
}

/** Ends a request with its results, unless it was stopped meanwhile. */
export async function deliverRequest(id: string, { result, saved, model, step }: Done) {
  const { provider, generationId: generation, expected, usage, missed } = result
  const request = await closeRunning(
    id,
    (running) => ({
      status: 'done',
      ...chargeOf(running, result),
      progress: 1,
      provider,
      generation,
      expected: expected === undefined ? undefined : toMillionth(expected),
      usage,
      missed: missed && { ...missed, failure: shortened(missed.failure) },
    }),
    saved.outputs,
  )
  if (!request) return saved.remove()

  logDone(request, result, saved)
  const verified = isComparable(request) ? checkPrice(request) : undefined
  step('done', [model.name, usage].filter(Boolean).join(': '))
  const { run } = request
  if (run && missed) {
    const line = missedLine(request, saved.outputs.length)
    studio().e.runs.step(run, line, { app: 'studio', state: 'failed' })
  }
  await finishRequest(request, { state: 'worked', verified })
}

/** Whether its charge tells something of the price. */
function isComparable({ missed, costSource, calls }: MakingRequest): boolean {
  if (mockMode() || missed || calls?.out) return false
  return costSource !== 'estimate' && costSource !== 'plan' && costSource !== 'local'
}

function logDone(
  { model, task, estimate, bound, started = 0, finished = 0 }: MakingRequest,
  { cost, costSource, expected, provider }: ProviderResult,
  { outputs }: SavedOutputs,
) {
  aiLog('run.done', {
    model,
    task,
    estimate,
    bound,
    cost,
    costSource,
    expected,
    provider,
    outputs: outputs.map(({ kind, width, height, duration }) => ({
      kind,
      width,
      height,
      duration,
    })),
    secs: (finished - started) / 1000,
  })
}
