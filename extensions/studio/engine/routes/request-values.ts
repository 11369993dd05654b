import type { Context } from 'hono'

/*
 * What a request gives is somebody else’s: a value of another type counts as absent.
 */

/** The texts of a list. */
export function textsIn(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []
}

/** A number of the query. */
export function numberIn({ req }: Context, key: string): number | undefined {
  const text = req.query(key) ?? ''
  const value = text.trim() ? Number(text) : Number.NaN
  return Number.isFinite(value) ? value : undefined
}
