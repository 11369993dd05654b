import type { AssetRecord } from '../types/folder.ts'

export type GivenFacts = Partial<
  Pick<AssetRecord, 'name' | 'about' | 'w' | 'h' | 'secs' | 'from' | 'at'>
>

/** The record of a file in `assets/`. */
export function recordOf(_dir: string, _file: string, _given: GivenFacts = {}): AssetRecord {
  throw new Error('not here yet')
}

/** Brings the assets in `design.json` and the drawer’s list in line with the files. */
export function writeAssetList(_dir: string): AssetRecord[] {
  throw new Error('not here yet')
}
