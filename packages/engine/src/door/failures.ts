import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { expectedFailure, problemOf } from '#packages/contracts'
import type { ErrorBody } from '../types/door.ts'
import type { Engine } from '../types/engine.ts'

/** The answer to a request whose route threw. Only what the engine didn’t expect is logged. */
export function answerFailure(e: Engine, c: Context, thrown: unknown): Response {
  const status = expectedFailure(thrown)?.status ?? 500
  if (status >= 500) logFailure(e, c, thrown)
  const problem = problemOf(thrown)
  const body: ErrorBody = { error: problem.line, ...problem }
  return c.json(body, status as ContentfulStatusCode)
}

/** The path goes without its query, which may hold the door’s token. */
export function logFailure(e: Engine, { req }: Context, thrown: unknown) {
  const { line, detail } = problemOf(thrown)
  e.log(`${req.method} ${req.path} failed: ${line}`, detail)
}
