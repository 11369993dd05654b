import { join } from 'node:path'
import { isRecord, parseJson, whenOf } from '#packages/contracts'
import type { Migration } from '../../types/schemas.ts'
import { homePath, readProjectFile } from './project-files.ts'

/** Bytes of all migrations together. A journal may name a large file again and again. */
const MOST_SQL = 32_000_000

/** The migrations in the order of drizzle-kit’s journal, and the number of the last one. */
export async function migrationsIn(
  out: string,
): Promise<{ migrations: Migration[]; last: number | undefined }> {
  const file = await readProjectFile(join(out, 'meta/_journal.json'))
  const journal = parseJson(file?.text ?? '')
  const all = isRecord(journal) && Array.isArray(journal.entries) ? journal.entries : []
  const entries = all.filter(isRecord).filter(({ tag }) => typeof tag === 'string' && tag)
  const migrations: Migration[] = []
  let left = MOST_SQL
  for (const { tag, when } of entries) {
    const at = typeof when === 'number' ? when : 0
    const path = join(out, `${tag}.sql`)
    const { text: sql = '' } = (await readProjectFile(path, left)) ?? {}
    left -= sql.length
    migrations.push({
      tag: String(tag),
      when: at ? whenOf(at, { day: true }) : '',
      at,
      file: homePath(path),
      sql,
    })
  }
  const last = entries.at(-1)?.idx
  return { migrations, last: typeof last === 'number' ? last : undefined }
}
