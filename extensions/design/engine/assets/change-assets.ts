import type { AssetRecord } from '../types/folder.ts'

export function describeAsset(
  _dir: string,
  _file: string,
  _change: { name?: string; about?: string },
): AssetRecord {
  throw new Error('not here yet')
}

/** Answers the names of the screens that still show it. */
export function removeAsset(_dir: string, _file: string): string[] {
  throw new Error('not here yet')
}
