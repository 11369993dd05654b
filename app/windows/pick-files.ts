import type { FilePick } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { Platform, PlatformWindow } from '../platform/types.ts'

/** Has the person pick files, as options that came from a page or the engine say it. */
export async function pickFiles(
  platform: Platform,
  options: FilePick,
  over?: PlatformWindow,
): Promise<string[]> {
  return notBuilt('pickFiles', platform, options, over)
}
