import { couldntGet, type DownloadedTool, ensureTool, sourceOf } from '#packages/store'
import { downloads } from '../state/downloads.ts'
import { ToolMissing } from './errors.ts'

const MB = 1_000_000

/**
 * The path of a program, which is fetched first where it isn’t on this computer; `tell` hears how far
 * that is, in words. Throws `ToolMissing`.
 */
export async function getProgram(
  name: DownloadedTool,
  tell: (line: string) => void = () => {},
): Promise<string> {
  const { e } = downloads()
  const what = name === 'yt-dlp' ? 'the downloader' : 'ffmpeg'
  const log = (line: string) => e.log(`downloads: ${line}`)
  let tenths: number | undefined
  const progress = (bytes: number, total?: number) => {
    const got = Math.round(bytes / MB)
    const far = total ? `${got} of ${Math.round(total / MB)} MB` : `${got} MB`
    tell(`Getting ${what}: ${far}`)
    if (!total || Math.floor((bytes / total) * 10) === tenths) return
    tenths = Math.floor((bytes / total) * 10)
    log(`fetching ${what}: ${far}`)
  }
  try {
    return await ensureTool(name, e.store.paths.cache, { fetch: e.fetch, log, progress })
  } catch (error) {
    // For some systems there is nothing to fetch.
    const next = sourceOf(name) ? 'Check the connection' : `Install ${name}`
    throw new ToolMissing(couldntGet(name, error), `${next}, then try again.`)
  }
}
