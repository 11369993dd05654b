import type { MadeItem } from '../items.ts'

/** Something that can be looked at or heard in its place. */
export interface Tile {
  key: string
  name: string
  /** "picture", "video", "sound", "page"; what it is decides how it is shown. */
  kind: string
  /** The paths of its picture, and of the whole of it, on the door. */
  src?: string
  full?: string
  /** The place in the window where it lives. */
  to?: string
  /** How it stands: "drawing", "v2". */
  note?: string
  /** How far it has come, from 0 to 1. */
  part?: number
  /** In pixels. */
  w?: number
  h?: number
}

/**
 * What was made, as tiles where it has a look and as lines where it has none. Those that `shown`
 * has already only tell where they live.
 */
export function tilesOfMade(made: readonly MadeItem[], shown: readonly Tile[] = []) {
  const tiles = new Map(shown.map((tile) => [tile.key, tile]))
  const lines: MadeItem[] = []
  for (const item of made) {
    const { id: key, name, kind, src, full, open: to } = item
    const same = [...tiles.values()].find((tile) => isOf(item, tile))
    if (same) tiles.set(same.key, { ...same, full: same.full ?? full, to })
    else if (src || full) tiles.set(key, { key, name, kind, src, full, to })
    else lines.push(item)
  }
  return { tiles: [...tiles.values()], lines }
}

function isOf({ src, name }: MadeItem, tile: Tile) {
  return src === undefined ? tile.name === name : tile.src === src
}
