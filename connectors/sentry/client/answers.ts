/*
 * Turns Sentry's responses into a JSON body or an error that says what to do next. `bodyOf` words
 * 400, 403, 404 and 429 itself and leaves every other status, success included, to the engine's
 * `answer`.
 */
import { blocked, isRecord, missing, TessaryError } from '#packages/contracts'
import { answer, type ConnectorKit } from '#packages/engine'

const SCOPES = 'org:read, project:read and event:read, and event:write to resolve'

/** The JSON of an answer, or its failure in words; `what` names the thing asked for. */
export async function bodyOf<Body>(
  kit: ConnectorKit,
  response: Response,
  what = 'that',
): Promise<Body> {
  switch (response.status) {
    case 400:
      throw new TessaryError(await turnedDown(response), {
        fix: 'Check what was asked, then ask again.',
        status: 400,
      })
    case 403:
      throw blocked(
        `Sentry said the token has no access to ${what}.`,
        `Give the token ${SCOPES}, or check you are a member of its team in Sentry.`,
      )
    case 404:
      throw notFound(what)
    case 429:
      throw slowDown(waitOf(response.headers, kit.now()))
    default:
      return answer<Body>(kit, response)
  }
}

export function notFound(what: string): TessaryError {
  return missing(`Sentry can’t find ${what}, or the token can’t see it.`)
}

async function turnedDown(response: Response) {
  // A body that is no JSON becomes undefined, so the plain sentence is used and the parse error
  // does not replace the 400.
  const body: unknown = await response.json().catch(() => undefined)
  const detail = isRecord(body) ? body.detail : undefined
  const reason = isRecord(detail) ? detail.message : detail
  return typeof reason === 'string' && reason
    ? `Sentry turned that down: ${reason}`
    : 'Sentry turned that down.'
}

/**
 * The seconds to wait before Sentry takes more requests, 0 when it doesn’t say. `now` is in
 * milliseconds. https://docs.sentry.io/api/ratelimits/
 */
function waitOf(headers: Headers, now: number): number {
  // A missing header counts as 0 and a date as NaN; both fail the comparison and lead on to the
  // reset header.
  const retryAfter = Number(headers.get('retry-after'))
  if (retryAfter > 0) return retryAfter
  const reset = Number(headers.get('x-sentry-rate-limit-reset'))
  // The reset is a moment in seconds: 8.5 seconds ahead gives 9, and one already past gives 1.
  return reset > 0 ? Math.max(1, Math.ceil(reset - now / 1000)) : 0
}

function slowDown(wait: number) {
  const error = new TessaryError('Sentry asked us to slow down.', {
    fix: `Ask again ${waitWords(wait)}.`,
    status: 429,
  })
  return Object.assign(error, { retryAfter: wait })
}

function waitWords(wait: number) {
  // 120 becomes “about 2 minutes” and 90 stays in seconds; 0, for unknown, and 1 both read “in a
  // minute”.
  if (wait > 90) return `in about ${Math.round(wait / 60)} minutes`
  return wait > 1 ? `in ${wait} seconds` : 'in a minute'
}
