import type { Context, MiddlewareHandler } from 'hono'
import { badInput, isRecord, messageOf, parseJson } from '#packages/contracts'

/** The request’s JSON object; an empty one when it sent anything else. */
export async function bodyOf(request: Context): Promise<Record<string, unknown>> {
  // Half a body, from someone who left, is no empty one: this throws.
  const body = parseJson(await request.req.text())
  return isRecord(body) ? body : {}
}

/** Has `c.req.json()` refuse a body that isn’t JSON as its sender’s mistake, not as the route’s. */
export const refuseOddBodies: MiddlewareHandler = async ({ req }, next) => {
  const read = req.json.bind(req)
  req.json = async () => {
    try {
      return await read()
    } catch (error) {
      if (!(error instanceof SyntaxError)) throw error
      throw badInput('What was sent isn’t JSON.', messageOf(error))
    }
  }
  await next()
}
