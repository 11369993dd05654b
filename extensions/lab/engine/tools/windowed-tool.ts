import { notBuilt } from '../not-built.ts'
import type { CatalogueTool } from '../types/catalogue.ts'
import type { StartedTool, WindowedCard } from '../types/share.ts'

/** Throws 404 for what doesn’t run in a window of its own. */
export function windowedTool(id: string): CatalogueTool {
  return notBuilt('a tool that runs in its own window', id)
}

export async function windowedCard(id: string): Promise<WindowedCard> {
  return notBuilt('the card of a tool that runs in its own window', id)
}

/** Starts it on its place in Documents, which is made the first time. Throws 409 when it isn’t here. */
export async function startTool(id: string): Promise<StartedTool> {
  return notBuilt('starting a tool that runs in its own window', id)
}

/** A free name for a new file in the tool’s place. Throws 400 for one that makes its own. */
export function newFileName(id: string): string {
  return notBuilt('naming a new file of a tool', id)
}
