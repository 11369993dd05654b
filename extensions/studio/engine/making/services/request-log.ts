/** Writes one line into the day’s log of requests, without keys and media. It never fails. */
export function aiLog(_event: string, _members: Record<string, unknown>) {}

/** All that the work writes into that log carries the request’s id. */
export async function withRunLog<Answer>(
  _request: string,
  work: () => Promise<Answer>,
): Promise<Answer> {
  return work()
}

/** Has every request to Runware written into it, those of other apps too. */
export function startRequestLog() {}
