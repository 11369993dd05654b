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
    if (!reset) return 60
    return Math.max(1, Math.ceil(Number(reset) - now / 1000)) || 60
  }
  return status === 429 ? 0 : undefined
}

/** No requests are left for now. */
export function isSpent(headers: Headers): boolean {
  return headers.get('x-ratelimit-remaining') === '0'
}
