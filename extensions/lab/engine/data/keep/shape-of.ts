import { notBuilt } from '../../not-built.ts'
import type { TableShape } from '../../types/keep.ts'

/** A table’s rows and columns, as its newest card or the file itself tells them. */
export async function shapeOf(pile: string, path: string): Promise<TableShape> {
  return notBuilt('a table’s shape', pile, path)
}
