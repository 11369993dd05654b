import { mkdirSync, renameSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { Ids } from '#packages/store'
import { readDesign } from '../folder/design-file.ts'
import type { AssetRecord } from '../types/folder.ts'
import { addAssets, type NewAsset } from './add-assets.ts'
import { dropPosters, fileStat, freeAssetName, nameOfAsset, posterOf } from './asset-files.ts'
import { saveAssets, writeAssetList } from './asset-list.ts'
import { takePoster } from './posters.ts'

/**
 * Copies files and takes the videos’ posters in a folder beside the design’s own, laid out like a
 * design. That takes as long as it takes; `work` then adds them with `takeOver`, at once.
 */
export async function withReadyAssets<Result>(
  dir: string,
  items: NewAsset[],
  work: (ready: string) => Result,
): Promise<Result> {
  const ready = join(dir, '.design', `ready-${Ids.hex(4)}`)
  await mkdir(ready, { recursive: true })
  try {
    const added = await addAssets(ready, items)
    await takePosters(
      ready,
      added.filter(({ kind }) => kind === 'video'),
    )
    return work(ready)
  } finally {
    await rm(ready, { recursive: true, force: true })
  }
}

/** Moves the assets of a folder laid out like a design’s into a design. */
export function takeOver(dir: string, ready: string): AssetRecord[] {
  mkdirSync(join(dir, 'assets'), { recursive: true })
  const added = (readDesign(ready).assets ?? []).map((record): AssetRecord => {
    const file = freeAssetName(dir, record.file)
    dropPosters(dir, file)
    renameSync(join(ready, 'assets', record.file), join(dir, 'assets', file))
    const poster = posterOf(ready, record.file, '.jpg')
    if (fileStat(poster)) {
      const own = posterOf(dir, file, '.jpg')
      mkdirSync(dirname(own), { recursive: true })
      renameSync(poster, own)
    }
    const isNamed = record.name !== nameOfAsset(record.file)
    return { ...record, file, name: isNamed ? record.name : nameOfAsset(file) }
  })
  saveAssets(dir, [...(readDesign(dir).assets ?? []), ...added])
  writeAssetList(dir)
  return added
}

/** One after the other: each is a program at work. */
async function takePosters(dir: string, videos: AssetRecord[]) {
  for (const { file } of videos) await takePoster(dir, file)
}
