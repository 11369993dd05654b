import { existsSync, readdirSync, rmSync } from 'node:fs'
import { enableCompileCache } from 'node:module'
import { join } from 'node:path'

/** Each version of the app leaves some twenty, which nobody else removes. */
const MOST_FILES = 200

/**
 * Keeps compiled modules for the next start. The packaged app has them in its home: its own folder is
 * the system’s, and of the home’s other folders some can be written by extensions.
 */
export function keepCompiled({ TESSARY_PACKAGED, TESSARY_HOME }: NodeJS.ProcessEnv): void {
  if (TESSARY_PACKAGED !== '1') {
    enableCompileCache(join(import.meta.dirname, '../.cache/modules'))
    return
  }
  // The folder of a home on a disk that is away isn’t made.
  if (!TESSARY_HOME || !existsSync(TESSARY_HOME)) return
  const folder = join(TESSARY_HOME, '.modules')
  try {
    const files = existsSync(folder) ? readdirSync(folder, { recursive: true }) : []
    if (files.length > MOST_FILES) rmSync(folder, { recursive: true })
    enableCompileCache(folder)
  } catch {
    // A start only takes longer without it.
  }
}
