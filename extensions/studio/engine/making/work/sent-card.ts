import { type FunctionResult, present } from '#packages/contracts'
import type { SentRequest } from '../types/ask.ts'
import { projectPlace } from './project-place.ts'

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
export function notMade(sent: SentRequest): FunctionResult {
  const summary = sent.declined
    ? 'Not made: you said not now.'
    : 'Not made: it was stopped before it began.'
  const line = `${summary} Nothing was charged.`
  return { ...sentCard(sent), state: 'failed', summary, error: { line } }
}
