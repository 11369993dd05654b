import { notBuilt } from '../state/not-built.ts'
import type { InfoRead } from '../types/info.ts'

/**
 * What a link holds, read at most once in ten minutes. Throws the downloader’s errors: `ToolMissing`,
 * `ToolFailed`.
 */
export async function infoOf(link: string): Promise<InfoRead> {
  return notBuilt('infoOf', link)
}

/**
 * Reads an entry of a page’s list ahead of its save, which then takes this read. By itself a straight
 * file is titled like the file: it gets the title that the list has for it.
 */
export async function readEntry(link: string, title: string): Promise<InfoRead> {
  return notBuilt('readEntry', link, title)
}

/** Has every link read anew. */
export function forgetInfos() {}
