import { constants, existsSync, mkdirSync, renameSync } from 'node:fs'
import { copyFile, mkdir, rm } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { changeModel, mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { FromMac } from '../types/model.ts'
import { PHOTOS } from './capture-ask.ts'

/**
 * Copies what a model is captured from into its folder, for the next time. The copies take the place
 * of the last ones once they are whole: the person may have picked just these. The record tells of
 * them from that moment on.
 */
export async function keepSources(id: string, from: FromMac, paths: string[], signal: AbortSignal) {
  const folder = threed().files.at(mustModel(id).folder)
  // Not in its place: a new model whose photos aren’t whole goes at the next start.
  const draft = folder.path('.photos-new')
  const last = folder.path('.photos-last')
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
    mkdirSync(folder.path('made-from'), { recursive: true })
    const [first] = copies
    if (from.video && first) renameSync(first, folder.path(from.video))
    else {
      const photos = folder.path(PHOTOS)
      if (existsSync(photos)) renameSync(photos, last)
      renameSync(draft, photos)
    }
    changeModel(id, () => ({ from }))
  } finally {
    await Promise.all([draft, last].map((path) => rm(path, { recursive: true, force: true })))
  }
}
