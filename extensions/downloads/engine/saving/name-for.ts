import { notBuilt } from '../state/not-built.ts'
import type { DownloadKind } from '../types/record.ts'

/** A name without an ending that neither a file nor a download under way has in the folder. */
export function nameFor(dir: string, title: string, exts: string[], kind?: DownloadKind): string {
  return notBuilt('nameFor', dir, title, exts, kind)
}
