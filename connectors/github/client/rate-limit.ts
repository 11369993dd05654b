/** The wait when GitHub doesn’t say until when. */
const UNSAID_SECONDS = 60

/**
 * The seconds to wait before GitHub takes more requests, by a refusal’s headers; undefined when
 * waiting won’t help. `now` is in milliseconds.
 * https://docs.github.com/en/rest/using-the-rest-api/rate-limits-for-the-rest-api
 */
export function rateLimitWait({ status, headers }: Response, now: number): number | undefined {
  if (status !== 403 && status !== 429) return undefined
  const retryAfter = Number(headers.get('retry-after'))
  if (retryAfter) return retryAfter
  if (isSpent(headers)) {
    const reset = headers.get('x-ratelimit-reset')
    if (!reset) return UNSAID_SECONDS
    return Math.max(1, Math.ceil(Number(reset) - now / 1000)) || UNSAID_SECONDS
  }
  return status === 429 ? 0 : undefined
}

/**
 * The same for a refusal that says it in its words alone, as for too many requests at once. Read as
 * a key without the right, it would pass for having no notifications.
 */
export async function waitInWords(response: Response): Promise<number | undefined> {
  if (response.status !== 403) return undefined
  const body = await response
    .clone()
    .text()
    .catch(() => '')
  return /rate limit/i.test(body) ? UNSAID_SECONDS : undefined
}

/** No requests are left for now. */
export function isSpent(headers: Headers): boolean {
  return headers.get('x-ratelimit-remaining') === '0'
}
