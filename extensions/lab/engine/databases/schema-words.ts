import { notBuilt } from '../not-built.ts'
import type { DbSchema } from '../types/schemas.ts'

/** A schema in one line of words. */
export function schemaWords(schema: DbSchema): string {
  return notBuilt('a schema in words', schema)
}
