import { notBuilt } from '../state/not-built.ts'
import type { PageForm, WebPage } from '../types/calls.ts'
import type { CountedRun } from '../types/runs.ts'

/**
 * Gets a page for a run: from the cache, or from its site as robots.txt allows, one request a second.
 * A refusal throws 403.
 */
export async function fetchPage(
  address: string,
  options: { as: PageForm; counted: CountedRun; timeout?: number; signal?: AbortSignal },
): Promise<WebPage> {
  return notBuilt('fetchPage', address, options)
}
