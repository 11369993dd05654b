import { join } from 'node:path'
import { setImmediate as letOthers } from 'node:timers/promises'
import { newestFirst } from './newest-first.ts'
import { placeEntries } from './place-entries.ts'
import { readsAsTable } from './reads-as-table.ts'
import { weightsAmong } from './saved-models.ts'
import { changedAt } from './weights-in.ts'

const TABLE = /\.(?:parquet|csv|tsv|json|jsonl)$/i

/** The paths of the tables in a place, the newest first. */
export async function tablesIn(pile: string): Promise<string[]> {
  const entries = await placeEntries(pile)
  const { isInModel } = weightsAmong(entries)
  const tables: string[] = []
  for (const { path, isFolder } of entries) {
    if (isFolder || !TABLE.test(path) || isInModel(path)) continue
    if (await readsAsTable(pile, path)) tables.push(path)
    await letOthers()
  }
  return newestFirst(pile, tables, (path) => changedAt(join(pile, path)))
}
