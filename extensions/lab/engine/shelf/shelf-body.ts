import { mkdirSync } from 'node:fs'
import { present } from '#packages/contracts'
import { toolById } from '../../catalogue/tools.ts'
import { documentsDir, drawersDir } from '../places/folders.ts'
import { hooks } from '../state/hooks.ts'
import { lab } from '../state/lab.ts'
import { foundNote } from '../tools/fill-shelf.ts'
import { installsGoing } from '../tools/install.ts'
import type { ShelfBody } from '../types/shelf.ts'
import { documentsTree, drawersTree } from './documents.ts'
import { readShelf } from './shelf-file.ts'
import { toolRows } from './tool-rows.ts'

/** All that the Shelf shows. */
export async function shelfBody(): Promise<ShelfBody> {
  const { root } = lab()
  for (const folder of [documentsDir(root), drawersDir(root)])
    mkdirSync(folder, { recursive: true })
  const [tools, documents, drawers] = await Promise.all([
    toolRows(),
    documentsTree(root),
    drawersTree(root),
  ])
  const installing = installsGoing().map(({ id, way }) => ({
    id,
    name: toolById(id)?.name ?? id,
    way: way.id === 'own' ? 'your way' : way.name,
  }))
  return present({
    tools,
    documents,
    drawers,
    folded: readShelf(root).folded,
    note: foundNote(),
    installing: installing.length > 0 ? installing : undefined,
    ...hooks.openCards(),
  })
}
