import type { Context, MiddlewareHandler } from 'hono'
import { badInput, isRecord, messageOf } from '#packages/contracts'

/** The request’s JSON object; an empty one when it sent anything else. */
export async function bodyOf(request: Context): Promise<Record<string, unknown>> {
  // Outside the `try`: half a body, from someone who left, is no empty one.
  const text = await request.req.text()
  try {
    const body: unknown = JSON.parse(text)
    return isRecord(body) ? body : {}
  } catch {
    return {}
  }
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
