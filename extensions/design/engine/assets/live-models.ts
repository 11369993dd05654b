import {
  copyFileSync,
  lstatSync,
  mkdirSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
} from 'node:fs'
import { basename, dirname, join, relative, resolve } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { present, TessaryError } from '#packages/contracts'
import { Clock, Ids } from '#packages/store'
import { readDesign } from '../folder/design-file.ts'
import type { AssetRecord, ModelLights } from '../types/folder.ts'
import { fileStat, freeAssetName, isPlainName, kindOf, posterOf } from './asset-files.ts'
import { folded, MOST_ABOUT, saveAssets, writeAssetList } from './asset-list.ts'

export interface LiveModel {
  /** The file that the 3D app keeps for it. */
  glb: string
  /** Its still picture. */
  still?: string
  name: string
  about?: string
  thing: string
  lights?: ModelLights
}

/** Puts a 3D model into the design as a link, so that the design follows it. */
export function linkModel(dir: string, model: LiveModel): AssetRecord {
  const { glb, still, name, about = `${name}, a 3D model from 3D`, thing, lights } = model
  const bytes = fileStat(glb)?.size
  if (bytes === undefined) {
    throw new TessaryError('That model has no GLB to use yet.', { status: 409 })
  }
  const linked = [...modelsOf(dir).values()].find((record) => record.thing === thing)
  const file = linked?.file ?? freeAssetName(dir, `${name}.glb`)
  const link = placeLink(join(dir, 'assets', file), glb)

  const poster = posterOf(dir, file, '.png')
  rmSync(poster, { force: true })
  if (still && fileStat(still)) placeLink(poster, still)

  const record = present<AssetRecord>({
    file,
    name,
    about: folded(about, MOST_ABOUT),
    kind: 'model',
    bytes,
    from: 'threed',
    at: Clock.now(),
    thing,
    link,
    lights,
  })
  // A link that says nothing new is no change of the design.
  if (linked && isDeepStrictEqual({ ...record, at: linked.at }, linked)) return linked
  const others = (readDesign(dir).assets ?? []).filter((asset) => asset.file !== file)
  saveAssets(dir, [...others, record])
  writeAssetList(dir)
  return record
}

/** Turns the plain copies that a version brought back into links again. */
export function relinkModels(dir: string): void {
  const assets = join(dir, 'assets')
  for (const { file, link } of modelsOf(dir).values()) {
    const path = join(assets, file)
    if (typeof link !== 'string' || !lstatSync(path, { throwIfNoEntry: false })?.isFile()) continue
    const target = resolve(realpathSync(assets), link)
    // Whoever writes `design.json` could otherwise show any file of this computer.
    if (kindOf(target) === 'model' && fileStat(target)) placeLink(path, target)
  }
}

/** The design’s models by file name. */
export function modelsOf(dir: string): Map<string, AssetRecord> {
  const models = (readDesign(dir).assets ?? []).filter(
    ({ file }) => kindOf(file) === 'model' && isPlainName(file),
  )
  return new Map(models.map((record) => [record.file, record]))
}

/** A short text that changes whenever the model’s file does. */
export function assetStamp(dir: string, file: string): string {
  const stat = fileStat(join(dir, 'assets', file))
  return stat
    ? [stat.size, Math.round(stat.mtimeMs)].map((part) => part.toString(36)).join('')
    : '0'
}

/**
 * Makes `path` a link to a file, in place of what is there, and answers its text. A Windows that
 * allows no links gets a copy.
 */
function placeLink(path: string, target: string): string {
  const folder = dirname(path)
  mkdirSync(folder, { recursive: true })
  const text = relative(realpathSync(folder), join(realpathSync(dirname(target)), basename(target)))
  const draft = join(folder, `.${Ids.hex(4)}.tmp`)
  try {
    symlinkSync(text, draft, 'file')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EPERM') throw error
    copyFileSync(target, draft)
  }
  renameSync(draft, path)
  return text
}
