import type { AssetRecord } from '../types/folder.ts'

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

/**
 * Copies files into `assets/`. Large ones take a while, so `stillFree` is asked once all are read
 * and before anything is added: when it throws, the design stays as it was.
 */
export async function addAssets(
  _dir: string,
  _items: NewAsset[],
  _stillFree: () => void = () => {},
): Promise<AssetRecord[]> {
  throw new Error('not here yet')
}
