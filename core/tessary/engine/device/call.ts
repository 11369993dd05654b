import type { FeatureState } from '../types/feature-state.ts'

export interface RelayAnswer {
  status: number
  /** Undefined when the answer held no JSON. */
  body: unknown
}

/**
 * One JSON request to the relay, such as `call(n, 'GET', '/people/ada')`. Every status is answered
 * as it came; a relay that can’t be reached throws `offline`. Parts of a path are URL-encoded.
 */
export async function call(
  n: FeatureState,
  method: 'GET' | 'POST',
  path: string,
  body?: object,
  options?: { signed?: boolean },
): Promise<RelayAnswer> {
  throw new Error(`not here yet: ${[n.started, method, path, body, options]}`)
}
