import type { FetchLike } from '#packages/store'
import { inOwnNetwork } from '../program/own-network.ts'
import { pathOnX } from './link.ts'

/** Those that the downloader doesn’t follow better itself. */
const SHORTENERS =
  /^(www\.)?(t\.co|bit\.ly|tinyurl\.com|goo\.gl|ow\.ly|is\.gd|buff\.ly|lnkd\.in|rb\.gy|cutt\.ly|t\.ly|dlvr\.it|trib\.al)$/

/** Short links lead to other short links. */
const MOST_STEPS = 5
const WAIT_MS = 10_000

/** Whether it only leads to another link. */
export function isShort(link: string): boolean {
  return SHORTENERS.test(URL.parse(link)?.hostname ?? '')
}

/**
 * Where a short link goes, which is never this computer’s own network: nobody sees that in the link.
 * Rejects when that can’t be learnt; give it an `outsideFetch`.
 */
export async function resolveShort(link: string, fetch: FetchLike): Promise<string> {
  const signal = AbortSignal.timeout(WAIT_MS)
  let at = link
  for (let step = 0; step < MOST_STEPS && isShort(at); step++) {
    const answer = await fetch(at, { redirect: 'manual', signal })
    await answer.body?.cancel()
    const next = URL.parse(answer.headers.get('location') ?? '-', at)
    if (answer.status < 300 || answer.status > 399 || !/^https?:$/.test(next?.protocol ?? '')) {
      throw new Error(`${new URL(at).host} didn’t say where its link goes (${answer.status})`)
    }
    at = String(next)
  }
  if (isShort(at)) throw new Error('one short link leads to the next')
  if (await inOwnNetwork(at)) throw new Error('it leads into this computer’s own network')
  return at
}

/** The id of the post on X that a link leads to. */
export function tweetIdOf(link: string): string | undefined {
  const path = pathOnX(link) ?? []
  const id = path[path.indexOf('status') + 1]
  return path.indexOf('status') > 0 && /^\d+$/.test(id ?? '') ? id : undefined
}
