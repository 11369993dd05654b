import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Run } from '#packages/contracts'
import { HOME_END } from './entries.ts'

const DATABASE = 'data.db'

/** The runs of the home as the recording ended; none where it holds no home. Never rejects. */
export async function homeRuns(dir: string): Promise<Run[]> {
  const archive = join(dir, HOME_END)
  if (!existsSync(archive)) return []
  let folder: string | undefined
  try {
    // Both load a database, which only a recording with a home needs.
    const [{ unzipEntry, zipEntries }, { runsIn }] = await Promise.all([
      import('#packages/store'),
      import('#packages/runs'),
    ])
    const entry = zipEntries(archive).find(({ name }) => name === DATABASE)
    if (!entry) return []
    folder = mkdtempSync(join(tmpdir(), 'tessary-recorded-home-'))
    const file = join(folder, DATABASE)
    await unzipEntry(archive, entry, file)
    return runsIn(file)
  } catch {
    return []
  } finally {
    if (folder) rmSync(folder, { recursive: true, force: true })
  }
}
