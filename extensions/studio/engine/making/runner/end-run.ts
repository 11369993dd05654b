import { present, type ThingRef, usd } from '#packages/contracts'
import { whyLine } from '#packages/contracts/explain.ts'
import { studio } from '../../state/studio.ts'
import { logoOf } from '../models/logo-of.ts'
import { entryOn } from '../models/registry.ts'
import { payeeOf } from '../records/payee-of.ts'
import type { MakingRequest } from '../types/records.ts'
import type { RequestEnd } from '../types/run.ts'
import { whyOf } from '../views/why-of.ts'

/**
 * Has the run of the call that sent the request go on: a restart marked it as interrupted. Gives its
 * id, if it can still end.
 */
export function openRunOf({ run: id }: Pick<MakingRequest, 'run'>): string | undefined {
  const { runs } = studio().e
  const run = id === undefined ? undefined : runs.get(id)
  if (!run) return undefined
  if (run.state === 'interrupted') runs.reopen(run.id)
  else if (runs.isEnded(run)) return undefined
  else runs.goOn(run.id)
  return run.id
}

/** Tells the run who makes it, and what that should cost. */
export function noteModel(run: string, { model, via, estimate }: MakingRequest) {
  const entry = entryOn(model, via)
  if (!entry) return
  const { name, id } = entry
  const facts = { model: { id, name, logo: logoOf(entry) }, provider: payeeOf(via) }
  studio().e.runs.update(run, present({ ...facts, estimate: estimate ?? undefined }))
}

/** Ends the run with what was made or why not; nothing when it has ended already. */
export function endRunOf(
  request: MakingRequest,
  { state, line, detail, fix, verified }: RequestEnd,
  made: readonly ThingRef[] = [],
) {
  const { e } = studio()
  if (request.run) endSteps(request.run, state)
  const run = openRunOf(request)
  if (!run) return
  for (const ref of made) e.runs.made(run, ref)
  noteModel(run, request)

  const { cost, estimate, error } = request
  if (verified === false && cost !== null) {
    const prices = `estimated ${usd(estimate ?? 0)}, charged ${usd(cost)}`
    e.runs.step(run, `Price mismatch: ${prices}`, { app: 'studio', state: 'failed' })
  }
  if (state === 'worked') e.runs.end(run, 'worked')
  if (state === 'stopped') e.runs.end(run, 'stopped', { error: { line: line ?? 'Stopped.' } })
  if (state === 'failed') {
    const why = whyOf(request)
    const problem = {
      line: line ?? whyLine(why),
      detail: detail ?? error ?? why.detail,
      fix: fix ?? why.fix,
    }
    e.runs.end(run, 'failed', { error: problem })
  }
  e.events.emit({ kind: 'signals' })
}

/** What was cut off would show as going on for ever. */
function endSteps(run: string, state: RequestEnd['state']) {
  const { runs } = studio().e
  for (const step of runs.lastStepsOf(run)) {
    if (step.state !== 'doing') continue
    runs.updateStep(step.id, { state: state === 'worked' ? 'done' : 'failed' })
  }
}
