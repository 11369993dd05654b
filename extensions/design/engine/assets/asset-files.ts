import { lstatSync, readdirSync, rmSync, type Stats, statSync } from 'node:fs'
import { extname, join, parse } from 'node:path'
import { upperFirst } from '#packages/contracts'
import type { AssetRecord } from '../types/folder.ts'

export type AssetKind = AssetRecord['kind']

const KINDS: Record<string, AssetKind> = {
  '.png': 'picture',
  '.jpg': 'picture',
  '.jpeg': 'picture',
  '.webp': 'picture',
  '.gif': 'picture',
  '.avif': 'picture',
  '.mp4': 'video',
  '.webm': 'video',
  '.mov': 'video',
  '.m4v': 'video',
  '.svg': 'svg',
  '.glb': 'model',
}

/** The largest file of each kind, in bytes. */
export const LIMIT: Record<AssetKind, number> = {
  picture: 40_000_000,
  video: 300_000_000,
  svg: 4_000_000,
  model: 300_000_000,
}

const MOST_NAME = 60

/** What a file in `assets/` is, by its ending; undefined for one that is no asset. */
export function kindOf(file: string): AssetKind | undefined {
  const ending = extname(file).toLowerCase()
  return Object.hasOwn(KINDS, ending) ? KINDS[ending] : undefined
}

/** The names in `assets/` that are assets, sorted. A link to nothing is none. */
export function assetFiles(dir: string): string[] {
  const folder = join(dir, 'assets')
  return namesIn(folder).filter((name) => kindOf(name) && fileStat(join(folder, name)))
}

/** The names in a folder that aren’t hidden, sorted; none when it isn’t there. */
export function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
      .filter((name) => !name.startsWith('.'))
      .sort()
  } catch (error) {
    if (['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '')) return []
    throw error
  }
}

/** The file that a path leads to, through links; undefined when there is none. */
export function fileStat(path: string): Stats | undefined {
  try {
    const stat = statSync(path)
    return stat.isFile() ? stat : undefined
  } catch {
    return undefined
  }
}

/** Whether a name from outside can only mean an entry of `assets/` itself. Disks take 255 bytes. */
export function isPlainName(name: string): boolean {
  const isPath = name === '' || name === '.' || name === '..' || /[\\/\0]/.test(name)
  return !isPath && Buffer.byteLength(name) <= 255
}

/** A plain file name: "Café.PNG" is "cafe.png". */
export function assetFileName(name: string): string {
  const { name: stem, ext } = parse(name)
  const plain = stem
    .normalize('NFKD')
    .replace(/[^\w-]+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .toLowerCase()
    .slice(0, MOST_NAME)
  return `${plain || 'asset'}${ext.toLowerCase().replace(/^\.jpeg$/, '.jpg')}`
}

/**
 * A plain name that no entry of `assets/` has yet, whatever its ending: posters are named after
 * the stem alone.
 */
export function freeAssetName(dir: string, wanted: string): string {
  const { name: stem, ext } = parse(assetFileName(wanted))
  const takenNames = new Set(
    namesIn(join(dir, 'assets')).map((name) => parse(name).name.toLowerCase()),
  )
  let free = stem
  for (let count = 2; takenNames.has(free); count++) free = `${stem}-${count}`
  return `${free}${ext}`
}

/** Where the stills of videos and models lie in a design’s folder. */
export const POSTERS = '.design/posters'

/** The still picture of a video (a JPEG) or of a live model (a PNG). */
export function posterOf(dir: string, file: string, ending: '.jpg' | '.png'): string {
  return join(dir, POSTERS, `${parse(file).name}${ending}`)
}

/** Before a new file takes the name, since posters outlive files that a version took out. */
export function dropPosters(dir: string, file: string) {
  for (const ending of ['.jpg', '.png'] as const)
    rmSync(posterOf(dir, file, ending), { force: true })
}

/** Whether a name is taken in `assets/`, be it by a link to nothing. */
export function assetThere(dir: string, file: string): boolean {
  const stat = lstatSync(join(dir, 'assets', file), { throwIfNoEntry: false })
  return stat !== undefined && !stat.isDirectory()
}

/** What an asset is called until someone names it. */
export function nameOfAsset(file: string): string {
  const words = parse(file).name.replace(/[-_]+/g, ' ').trim()
  return upperFirst(words) || 'Asset'
}
