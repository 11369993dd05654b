import { badInput } from '#packages/contracts'
import type { BringAsk, BringSource } from '../../types/bring.ts'
import { fileName } from './put-in.ts'
import { SOURCES } from './sources/sources.ts'
import type { TableFormat } from './table/write-table.ts'
import { whatOf } from './what-of.ts'

/** What is to be brought, as it was understood. */
export interface BringPlan {
  from: BringSource
  what: unknown
  format: TableFormat
  /** Fit for a file; undefined when none was asked for. */
  name?: string
}

/** Throws 400 for what can’t be brought. */
export function planOf({ from, what, as = '' }: BringAsk): BringPlan {
  const source = from.toLowerCase()
  if (source === 'shelf') {
    throw badInput(
      'A shelf item isn’t brought in: use it by its path (lab.shelf.model, lab.shelf.data).',
    )
  }
  if (!isSource(source)) {
    throw badInput(`data reads from ${Object.keys(SOURCES).join(', ')}; not “${from}”.`)
  }
  const table = as.trim().toLowerCase()
  const [, stem = '', ending] = /^(?:(.*)\.)?(parquet|csv|json)$/s.exec(table) ?? [table, table]
  return {
    from: source,
    what: whatOf(source, what),
    format: (ending as TableFormat | undefined) ?? 'parquet',
    ...(stem ? { name: fileName(stem) } : {}),
  }
}

function isSource(source: string): source is BringSource {
  return Object.hasOwn(SOURCES, source)
}
