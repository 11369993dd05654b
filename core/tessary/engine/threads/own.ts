import { type Caller, parseJson, TessaryError } from '#packages/contracts'
import { ownCall } from '#packages/engine'
import type { FeatureState } from '../types/feature-state.ts'

export interface OwnAnswer {
  status: number
  /** Undefined when the answer is no JSON. */
  body: unknown
}

/** Asks the engine’s own door, as that caller. */
export async function own(
  n: FeatureState,
  caller: Caller,
  method: string,
  path: string,
  body?: unknown,
): Promise<OwnAnswer> {
  if (!n.app) throw new TessaryError('The engine isn’t ready.', { status: 503 })
  const headers = { 'content-type': 'application/json' }
  const content = body === undefined ? {} : { body: JSON.stringify(body) }
  const answer = await n.app.request(path, { method, headers, ...content }, ownCall(caller))
  return { status: answer.status, body: parseJson(await answer.text()) }
}
