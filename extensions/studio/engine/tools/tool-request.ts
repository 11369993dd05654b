import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem } from '../types/item.ts'
import type { SaveMode, ToolId, ToolRequest } from '../types/tool.ts'

export interface AskedTool extends Record<string, unknown> {
  tool: ToolId
  mode: SaveMode
}

/** Checks what was asked of a tool and fills in the rest. Its failures are the person’s to read. */
export async function toolRequest(item: LibraryItem, asked: AskedTool): Promise<ToolRequest> {
  return notBuilt('toolRequest', item, asked)
}
