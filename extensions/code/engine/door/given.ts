import type { Context } from 'hono'
import { z } from 'zod'
import { bodyOf } from '#packages/engine'

/*
 * What the screens send. A field of another type counts as absent.
 */

export const text = z.string().optional().catch(undefined)

export const texts = z
  .array(z.unknown())
  .transform((list) => list.filter((one) => typeof one === 'string'))
  .optional()
  .catch(undefined)

export const pickFields = {
  model: text,
  /** Null clears it. */
  effort: z.string().nullable().optional().catch(undefined),
  mode: text,
  dirs: texts,
  place: text,
  confirm: z.literal(true).optional().catch(undefined),
}

export const picks = z.object(pickFields).optional().catch(undefined)

/** The request’s fields. */
export async function given<Fields extends z.ZodRawShape>(c: Context, fields: Fields) {
  return z.object(fields).parse(await bodyOf(c))
}

export function idIn(c: Context): string {
  return c.req.param('id') ?? ''
}
