import type { AssetRecord } from '../types/folder.ts'

export type AssetKind = AssetRecord['kind']

/** What a file in `assets/` is, by its ending; undefined for one that is no asset. */
export function kindOf(_file: string): AssetKind | undefined {
  throw new Error('not here yet')
}

/** The names in `assets/` that are assets, sorted. */
export function assetFiles(_dir: string): string[] {
  throw new Error('not here yet')
}

/** A plain file name: "Café.PNG" is "cafe.png". */
export function assetFileName(_name: string): string {
  throw new Error('not here yet')
}

/** What an asset is called until someone names it. */
export function nameOfAsset(_file: string): string {
  throw new Error('not here yet')
}
