import type { Context } from 'hono'
import { missing } from '#packages/contracts'
import { row } from '../records/spaces.ts'

/* What the routes read of a request. */

/** The space of the path. */
export function idOf(c: Context): string {
  return c.req.param('id') ?? ''
}

/** The same, refused when there is no such space. */
export function spaceOf(c: Context): string {
  const id = idOf(c)
  if (!row(id)) throw missing('That space is gone.')
  return id
}

/** The automation of the path. */
export function nameOf(c: Context): string {
  return c.req.param('name') ?? ''
}

export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

/** The texts of a list that aren’t empty. */
export function textsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.map(textOf).filter(Boolean) : []
}
