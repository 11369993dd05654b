import { count } from '#packages/contracts'
import type { DbSchema } from '../types/schemas.ts'

/** A schema in one line of words. */
export function schemaWords({ tables }: DbSchema): string {
  if (!tables.length) return 'No tables yet'
  const views = tables.filter(({ kind }) => kind === 'view').length
  const keys = tables.reduce((sum, { foreignKeys }) => sum + foreignKeys.length, 0)
  return [
    count(tables.length - views, 'table'),
    views ? count(views, 'view') : '',
    `${count(keys, 'key')} between them`,
  ]
    .filter(Boolean)
    .join(' · ')
}
