import { notBuilt } from '../state/not-built.ts'
import type { ShelfBody, ToolRow } from '../types/shelf.ts'

/** All that the Shelf shows. */
export async function shelfBody(): Promise<ShelfBody> {
  return notBuilt('shelfBody')
}

export async function toolRows(): Promise<ToolRow[]> {
  return notBuilt('toolRows')
}
