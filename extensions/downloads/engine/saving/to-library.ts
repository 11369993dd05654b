import { messageOf, present, type ThingRef } from '#packages/contracts'
import { downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'
import type { FileLine } from './hear-lines.ts'

/** Hands what was saved to the Library. Gives what that made, or why it took nothing. */
export async function filesToLibrary(
  record: DownloadRecord,
  files: FileLine[],
): Promise<{ made: ThingRef[]; refused?: undefined } | { refused: string }> {
  const { id, run, playlist, title, seconds, site, siteName, link, kind, picture } = record
  const items = files.map((file, at) =>
    present({
      path: file.path,
      id: playlist ? `${id}-${at + 1}` : id,
      title: playlist ? file.title || title : title,
      seconds: file.seconds ?? (playlist ? undefined : seconds || undefined),
      site,
      link,
      picture: playlist || kind !== 'video' ? undefined : picture,
    }),
  )
  const label = `Downloaded from ${siteName}`
  const input = { files: items, source: 'downloaded', label }
  try {
    const caller = { origin: 'app', app: 'downloads', run } as const
    const { state, summary, made } = await downloads().e.dispatch('studio.add', input, caller)
    return state === 'failed' ? { refused: summary } : { made }
  } catch (error) {
    return { refused: messageOf(error) }
  }
}
