import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type { Mask } from '../types/index.ts'

/** A fetch that is asked in demo values, asks the world in real ones, and answers in demo ones. */
export function maskedFetch(fetch: FetchLike, mask: Mask): FetchLike {
  return notBuilt('maskedFetch', fetch, mask)
}

/** The request in real values. */
export async function requestOut(
  input: string | URL | Request,
  init: RequestInit | undefined,
  mask: Mask,
): Promise<{ url: string | URL; init?: RequestInit }> {
  return notBuilt('requestOut', input, init, mask)
}
