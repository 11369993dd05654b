import { mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { badInput } from '#packages/contracts'
import { changed, settings } from '../bound.ts'
import { forgetSizes } from './folders.ts'

/** Empties the home’s cache; throws while something works. Answers the line to show. */
export async function clearCache(): Promise<string> {
  const { runs, store } = settings().e
  const working = runs.open().filter(({ state }) => state === 'working').length
  if (working > 0) {
    const what = working === 1 ? 'Something is' : `${working} things are`
    throw badInput(`${what} working in this home.`, {
      fix: 'Clear the cache once it has finished.',
    })
  }
  if (!store.memory) await empty(store.paths.cache)
  forgetSizes()
  changed('general')
  return 'This home’s cache is cleared. What it held is made again when it is needed.'
}

/** Its folders stay, without what is in them: who writes there made them at its start. */
async function empty(folder: string) {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  for (const entry of entries) {
    // Until lately what phones sent was kept there, and messages still name it.
    if (entry.name === 'tessary') continue
    const path = join(folder, entry.name)
    // What is still held open stays.
    await rm(path, { recursive: true, force: true }).catch(() => {})
    if (entry.isDirectory()) await mkdir(path, { recursive: true }).catch(() => {})
  }
}
