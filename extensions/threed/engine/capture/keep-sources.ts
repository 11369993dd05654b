import { constants, existsSync, renameSync } from 'node:fs'
import { copyFile, mkdir, rm } from 'node:fs/promises'
import { extname, join } from 'node:path'
import type { Files } from '#packages/store'
import type { FromMac } from '../types/model.ts'
import { PHOTOS } from './capture-ask.ts'

/**
 * Copies what a model is captured from into its folder, for the next time. The copies take the place
 * of the last ones once they are whole: the person may have picked just these.
 */
export async function keepSources(
  folder: Files,
  { video }: FromMac,
  paths: string[],
  signal: AbortSignal,
) {
  const draft = folder.path(`${PHOTOS}-new`)
  const last = folder.path(`${PHOTOS}-last`)
  await rm(draft, { recursive: true, force: true })
  await mkdir(draft, { recursive: true })
  try {
    const copies: string[] = []
    for (const [at, path] of paths.entries()) {
      signal.throwIfAborted()
      const name = `${String(at + 1).padStart(4, '0')}${extname(path).toLowerCase()}`
      const copy = join(draft, name)
      await copyFile(path, copy, constants.COPYFILE_FICLONE)
      copies.push(copy)
    }
    signal.throwIfAborted()
    const [first] = copies
    if (video && first) {
      renameSync(first, folder.path(video))
      return
    }
    const photos = folder.path(PHOTOS)
    if (existsSync(photos)) renameSync(photos, last)
    renameSync(draft, photos)
  } finally {
    await Promise.all([draft, last].map((path) => rm(path, { recursive: true, force: true })))
  }
}
