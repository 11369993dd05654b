import type { NewAsset } from '../assets/add-assets.ts'
import { POSTERS } from '../assets/asset-files.ts'
import { describeAsset, needAsset, removeAsset } from '../assets/change-assets.ts'
import { takeOver, withReadyAssets } from '../assets/ready-assets.ts'
import { readDesign } from '../folder/design-file.ts'
import { dirOf } from '../store/folders.ts'
import type { AssetRecord } from '../types/folder.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { type Edit, keepEdit, mayEditPane, nothingChanged, paneEdit } from './edit.ts'
import type { GivenFile } from './fonts.ts'

export const ADD_ASSETS = 'Add assets'
const TAKE_OUT = 'Take assets out'

export async function addDropped(project: DesignProject, files: GivenFile[]): Promise<VersionRow> {
  const items = files.map((file): NewAsset => ({ ...file, from: 'dropped' }))
  const { v } = await addFiles(project, ADD_ASSETS, items, ([first, ...more]) => ({
    line: `Assets: added ${more.length === 0 ? first?.name : more.length + 1}`,
  }))
  if (!v) throw nothingChanged()
  return v
}

/** Adds files as one version; `then` is what a design that is being drawn refuses. */
export async function addFiles(
  given: DesignProject,
  then: string,
  items: NewAsset[],
  tell: (added: AssetRecord[]) => Omit<Edit, 'files'>,
): Promise<{ v: VersionRow | undefined; added: AssetRecord[] }> {
  const dir = dirOf(mayEditPane(given, then))
  return withReadyAssets(dir, items, (ready) => {
    let added: AssetRecord[] = []
    const v = keepEdit(mayEditPane(given, then), [], () => {
      added = takeOver(dir, ready)
      return { files: added.map(assetPath), ...tell(added) }
    })
    return { v, added }
  })
}

/** Gives an asset another name or description. */
export function describe(
  project: DesignProject,
  file: string,
  words: { name?: string; about?: string },
): VersionRow {
  return paneEdit(project, 'Change assets', [], (dir) => {
    const { name } = describeAsset(dir, file, words)
    const what = words.about === undefined ? 'name' : 'description'
    return { files: [], line: `Assets: ${name} · new ${what}` }
  })
}

/** Takes an asset out. `still` names the screens that show it. */
export function takeOut(project: DesignProject, file: string): { v: VersionRow; still: string[] } {
  let still: string[] = []
  const path = assetPath({ file })
  needAsset(dirOf(mayEditPane(project, TAKE_OUT)), file)
  const v = paneEdit(project, TAKE_OUT, [path, POSTERS], (dir) => {
    const name = readDesign(dir).assets?.find((asset) => asset.file === file)?.name
    still = removeAsset(dir, file)
    return { files: [path], line: `Assets: took out ${name ?? file}` }
  })
  return { v, still }
}

export function assetPath({ file }: Pick<AssetRecord, 'file'>): string {
  return `assets/${file}`
}
