import { perEngine } from '#packages/engine'
import { notBuilt } from '../state/not-built.ts'
import type { DownloaderTool } from '../types/program.ts'

/** The one downloader of the engine in hand. Tests put their own program in its place by `YTDLP`. */
export const tool = perEngine(() => realTool())

/** yt-dlp, found or fetched once for all who ask. */
export function realTool(): DownloaderTool {
  return {
    json: async (link, args) => notBuilt('json', link, args),
    list: async (link, args) => notBuilt('list', link, args),
    run: (link, args) => notBuilt('run', link, args),
  }
}
