import { notBuilt } from '../state/not-built.ts'
import type { InfoRead } from '../types/info.ts'

/**
 * What a link holds, read at most once in ten minutes. Throws the downloader’s errors: `ToolMissing`,
 * `ToolFailed`.
 */
export async function infoOf(link: string): Promise<InfoRead> {
  return notBuilt('infoOf', link)
}

/** Has every link read anew. */
export function forgetInfos() {}
