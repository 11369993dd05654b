import { isRecord } from '#packages/contracts'
import type { SourceRead } from '../../types.ts'

/** Both give what was updated last, so old ones come up again and again: a new one has a new number. */
const READS = ['github.issues', 'github.prs']

/** The open issues and pull requests of a repository. */
export async function repositoryItems(
  repo: string,
  call: (name: string, input: Record<string, unknown>) => Promise<unknown>,
): Promise<SourceRead> {
  const answers = await Promise.all(READS.map((name) => call(name, { repo, state: 'open' })))
  const items = answers.flat().flatMap((row) => {
    if (!isRecord(row) || typeof row.number !== 'number') return []
    return { key: String(row.number), item: row, rank: row.number }
  })
  const highest = Math.max(0, ...items.map(({ rank }) => rank))
  return { items, floor: highest + 1 }
}
