import { notBuilt } from '../state/not-built.ts'
import type { ShelfNode } from '../types/shelf.ts'

export async function documentsTree(root: string): Promise<ShelfNode[]> {
  return notBuilt('documentsTree', root)
}

/** The shelves’ models, data and functions, then the drawers. */
export async function drawersTree(root: string): Promise<ShelfNode[]> {
  return notBuilt('drawersTree', root)
}

/** Copies files of this computer into a place of Documents; gives the copies’ paths. */
export async function addDocuments(paths: string[], into = ''): Promise<string[]> {
  return notBuilt('addDocuments', paths, into)
}

export function addDrawer(name: string, within = ''): string {
  return notBuilt('addDrawer', name, within)
}

/** An empty file, or a place when its kind is "place". */
export function newDocument(name: string, kind: string, into = ''): string {
  return notBuilt('newDocument', name, kind, into)
}
