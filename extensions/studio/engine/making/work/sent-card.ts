import { type FunctionContext, type FunctionResult, present } from '#packages/contracts'
import { entryOf } from '../models/registry.ts'
import type { SentRequest } from '../types/ask.ts'
import type { MakingRequest } from '../types/records.ts'

/** The place of a project in the window. */
export function projectPlace(project: string): string {
  return `#/studio/make/${project}`
}

export function modelName({ model }: Pick<MakingRequest, 'model'>): string {
  return entryOf(model)?.name ?? model
}

/** What the card of every call tells that sent a request. */
export function sentCard({ request, project, estimate }: SentRequest) {
  const { cost, prompt, changed } = estimate
  return {
    open: projectPlace(project.id),
    data: present({
      project: project.id,
      request: request.id,
      model: request.model,
      estimate: cost,
      sentAs: prompt ?? undefined,
      changed: changed.length > 0 ? changed : undefined,
    }),
  }
}

/** The card of a request that isn’t made: the person said not now, or stopped it before. */
export function notMade(sent: SentRequest, { run }: Pick<FunctionContext, 'run'>): FunctionResult {
  const summary = run.stopped()
    ? 'Not made: it was stopped before it began.'
    : 'Not made: you said not now.'
  const line = `${summary} Nothing was charged.`
  return { ...sentCard(sent), state: 'failed', summary, error: { line } }
}
