import { constants, mkdirSync, renameSync } from 'node:fs'
import { copyFile, readFile, rm, writeFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { Ids } from '#packages/store'
import { readDesign } from '../folder/design-file.ts'
import { cleanBeside } from '../render/clean-beside.ts'
import { cleanSvg } from '../scaffold/clean-svg.ts'
import type { AssetRecord } from '../types/folder.ts'
import { dropPosters, fileStat, freeAssetName, kindOf, LIMIT } from './asset-files.ts'
import { recordOf, saveAssets, writeAssetList } from './asset-list.ts'

export interface NewAsset {
  /** Its file name, such as "hero.png". */
  name: string
  /** What it holds, or else the file that is copied. */
  bytes?: Uint8Array
  path?: string
  title?: string
  about?: string
  from?: AssetRecord['from']
  secs?: number
}

const MOST_AT_ONCE = 100
const LARGE_SVG = 100_000
const CLEANING_MS = 60_000

/** Copies files into `assets/`. Nothing is added before all are read. */
export async function addAssets(dir: string, items: NewAsset[]): Promise<AssetRecord[]> {
  // Beside `assets/`, where a version would take in what is half copied.
  const waiting = join(dir, '.design', `adding-${Ids.hex(4)}`)
  mkdirSync(waiting, { recursive: true })
  try {
    const ready: { item: NewAsset; file: string }[] = []
    for (const [index, item] of items.slice(0, MOST_AT_ONCE).entries()) {
      const file = join(waiting, String(index))
      if (await bringIn(item, file).catch(unreadable)) ready.push({ item, file })
    }
    if (ready.length === 0) {
      throw new TessaryError('None of those are pictures, video or SVG art Design can use.', {
        status: 400,
        fix: 'Drop PNG, JPEG, WebP, GIF, SVG, MP4, WebM or MOV files, or a place that holds them.',
      })
    }
    return addReady(dir, ready)
  } finally {
    await rm(waiting, { recursive: true, force: true })
  }
}

function addReady(dir: string, ready: { item: NewAsset; file: string }[]): AssetRecord[] {
  mkdirSync(join(dir, 'assets'), { recursive: true })
  const added = ready.map(({ item, file }) => {
    const name = freeAssetName(dir, nameWithEnding(item))
    dropPosters(dir, name)
    renameSync(file, join(dir, 'assets', name))
    const { title, about, from, secs } = item
    return recordOf(dir, name, { name: title, about, from, secs })
  })
  saveAssets(dir, [...(readDesign(dir).assets ?? []), ...added])
  writeAssetList(dir)
  return added
}

/** Writes the item’s content to `to`, and answers whether it is one that a design can hold. */
async function bringIn(item: NewAsset, to: string): Promise<boolean> {
  const kind = kindOf(nameWithEnding(item))
  const size = item.bytes?.length ?? (item.path && fileStat(item.path)?.size)
  if (!kind || !size || size > LIMIT[kind]) return false

  if (kind === 'svg') {
    const art = await svgArt(item.bytes ?? (await readFile(item.path ?? '')))
    if (art) await writeFile(to, art)
    return art !== undefined
  }
  if (item.bytes) await writeFile(to, item.bytes)
  else if (item.path) await copyFile(item.path, to, constants.COPYFILE_FICLONE)
  return true
}

/** One file that the person can’t open doesn’t keep the others out; a full disk does. */
function unreadable(error: NodeJS.ErrnoException): false {
  if (['EACCES', 'EPERM', 'ENOENT'].includes(error.code ?? '')) return false
  throw error
}

/** Cleaning a large one may take ten seconds. */
async function svgArt(bytes: Uint8Array): Promise<string | undefined> {
  const text = Buffer.from(bytes).toString('utf8')
  const clean =
    bytes.length > LARGE_SVG ? await cleanBeside({ art: text }, CLEANING_MS) : cleanSvg(text, 'art')
  // In a page an SVG needs no namespace; as a file it shows nothing without.
  return clean && `${clean.replace('<svg ', '<svg xmlns="http://www.w3.org/2000/svg" ')}\n`
}

/** Its name, with the path’s ending where the name itself says nothing of its kind. */
function nameWithEnding({ name, path }: NewAsset): string {
  return kindOf(name) || !path ? name : `${name}${extname(path)}`
}
