import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { readDesign } from '../folder/design-file.ts'
import type { AssetRecord } from '../types/folder.ts'
import { assetThere, isPlainName } from './asset-files.ts'
import { folded, MOST_ABOUT, saveAssets, writeAssetList } from './asset-list.ts'

const MOST_NAME = 80

export function describeAsset(
  dir: string,
  file: string,
  { name, about }: { name?: string; about?: string },
): AssetRecord {
  const assets = readDesign(dir).assets ?? []
  const record = assets.find((asset) => asset.file === file)
  if (!record) throw noAsset()
  if (name !== undefined) record.name = folded(name, MOST_NAME) || record.name
  if (about !== undefined) record.about = folded(about, MOST_ABOUT)
  saveAssets(dir, assets)
  writeAssetList(dir)
  return record
}

/** Throws for a name that is no asset’s. */
export function needAsset(dir: string, file: string) {
  const recorded = readDesign(dir).assets?.some((asset) => asset.file === file)
  if (!isPlainName(file) || !(recorded || assetThere(dir, file))) throw noAsset()
}

/**
 * Answers the names of the screens that still show it. Its poster stays: nothing takes it again when
 * an older version brings the file back.
 */
export function removeAsset(dir: string, file: string): string[] {
  needAsset(dir, file)
  const { screens, assets = [] } = readDesign(dir)
  // Of a linked model only the link goes.
  rmSync(join(dir, 'assets', file), { force: true })
  saveAssets(
    dir,
    assets.filter((asset) => asset.file !== file),
  )
  writeAssetList(dir)
  return screens
    .filter((screen) => fileMentions(join(dir, String(screen.file)), `./assets/${file}`))
    .map((screen) => screen.name)
}

/** A file that is missing or can’t be read holds nothing. */
function fileMentions(path: string, text: string) {
  try {
    return readFileSync(path, 'utf8').includes(text)
  } catch {
    return false
  }
}

function noAsset() {
  return new TessaryError('That asset isn’t in this design.', { status: 404 })
}
