import type { FunctionContext } from '#packages/contracts'
import type { AssetRecord } from '../types/folder.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

export interface AssetAsk {
  prompt: string
  name?: string
  shape?: string
  /** Who makes it, as Studio names it. */
  by?: string
}

/** Has Studio make a picture for the design. `usd` is what it cost, when Studio said so. */
export async function makeAsset(
  _project: DesignProject,
  _ask: AssetAsk,
  _call: FunctionContext['call'],
): Promise<{ v: VersionRow; asset: AssetRecord; usd?: number }> {
  throw new Error('not here yet')
}

/** A short name for a picture, from the words that asked for it. */
export function nameFromPrompt(_words: string): string {
  throw new Error('not here yet')
}
