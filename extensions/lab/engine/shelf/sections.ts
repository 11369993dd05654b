import { notBuilt } from '../state/not-built.ts'
import type { CatalogueTool } from '../types/catalogue.ts'
import type { Section } from '../types/shelf.ts'

/** Gives the sections that are folded then. */
export function foldSection(section: string, folded: boolean): Section[] {
  return notBuilt('foldSection', section, folded)
}

/** Puts a tool that is on this computer into Tools. */
export async function addTool(
  id: string,
): Promise<{ tool: CatalogueTool; version: string; already: boolean }> {
  return notBuilt('addTool', id)
}

/** Takes it off; `was` tells whether it stood there. */
export function removeTool(id: string): { tool?: CatalogueTool; was: boolean } {
  return notBuilt('removeTool', id)
}
