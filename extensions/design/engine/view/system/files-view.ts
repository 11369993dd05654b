import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { isRecord, present, upperFirst } from '#packages/contracts'
import { posterOf } from '../../assets/asset-files.ts'
import { dataFiles } from '../../assets/content.ts'
import type { AssetRecord } from '../../types/folder.ts'
import type { AssetEntry, ContentEntry } from '../../types/system-view.ts'
import type { ShownScreen, Usage } from './usage.ts'

const MOST_COLUMNS = 12
const POSTER = { video: '.jpg', model: '.png' } as const

type Screens = readonly ShownScreen[]

export function assetsView(
  project: string,
  dir: string,
  assets: readonly AssetRecord[],
  screens: Screens,
  { source }: Usage,
): AssetEntry[] {
  return assets.map((asset) => {
    const { file, name, about, kind, w, h, secs, bytes, from, thing } = asset
    const ending = kind === 'video' || kind === 'model' ? POSTER[kind] : undefined
    const poster = ending && posterOf(dir, file, ending)
    const isThere = poster && existsSync(poster)
    return present<AssetEntry>({
      file,
      name,
      about,
      kind,
      w,
      h,
      secs,
      bytes,
      from,
      thing,
      url: `/design/files/${project}/assets/${file}`,
      poster: isThere ? `/design/files/${project}/posters/${basename(poster)}` : undefined,
      used: namesWith(`./assets/${file}`, screens, source),
    })
  })
}

export function contentView(dir: string, screens: Screens, { source }: Usage): ContentEntry[] {
  return dataFiles(dir).map(({ file, rows, value }) => {
    const records = (Array.isArray(value) ? value : [value]).filter(isRecord)
    const columns = [...new Set(records.flatMap((record) => Object.keys(record)))]
    const name = basename(file, '.json').replace(/[-_]+/g, ' ')
    return {
      file,
      name: upperFirst(name),
      rows,
      columns: columns.slice(0, MOST_COLUMNS),
      value: value ?? null,
      used: namesWith(`../data/${file}`, screens, source),
    }
  })
}

function namesWith(path: string, screens: Screens, source: Usage['source']) {
  return screens.filter(({ screen }) => source.get(screen)?.includes(path)).map(({ name }) => name)
}
