import { type Problem, present, sizeWords } from '#packages/contracts'
import type { KeptPicture } from '../pictures/as-jpeg.ts'
import { rememberSpeed } from '../records/site-speeds.ts'
import { downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'
import { endDownload } from './end.ts'
import type { FileLine } from './hear-lines.ts'
import { isPictured, keepFor } from './record-picture.ts'
import { scratchOf } from './saved-files.ts'
import { filesToLibrary } from './to-library.ts'

/** What the downloader brought, in its place. */
export interface DownloadedFiles {
  record: DownloadRecord
  files: FileLine[]
  subtitles: string[]
  /** How many videos of a playlist the site doesn’t give. */
  refused?: number
  bytes: number
  started: number
  /** The site’s picture, on its way. */
  picture?: Promise<KeptPicture | undefined>
  /** Bytes per second, as the downloader told last. */
  speed?: number
}

/** Below these a download says little of its site’s pace. */
const LEAST_MS = 2_000
const LEAST_BYTES = 1_000_000

/** Makes the picture of what came, hands it to the Library, and ends the download. */
export async function finish(
  { record, files, subtitles, refused, bytes, started, picture: site, speed }: DownloadedFiles,
  step: string,
  fail: (error: Problem, more: Partial<DownloadRecord>) => void,
) {
  const { e, closed } = downloads()
  const { id, run, title, kind } = record
  const took = e.store.now() - started
  const saved = { ...record, files: files.map(({ path }) => path), subtitles }
  const picture = isPictured(record) ? await keepFor(saved, site, files[0]?.seconds) : undefined
  if (closed.aborted) return
  const more = present({ files: saved.files, subtitles, picture })

  if (files.length > 0 && kind !== 'file') {
    const answer = await filesToLibrary({ ...saved, picture }, files)
    if (closed.aborted) return
    if (answer.refused !== undefined) {
      e.log('downloads: the Library didn’t take the files in', answer.refused)
      e.store.temp.drop(scratchOf(id))
      const line = 'It downloaded, but the Library couldn’t take it in.'
      const fix = 'Start it again. The file is in Your work › Downloads.'
      return fail({ line, fix, detail: answer.refused }, more)
    }
    for (const thing of answer.made) e.runs.made(run, thing)
  }

  const measured = took > LEAST_MS && bytes > LEAST_BYTES ? bytes / (took / 1000) : speed
  if (measured) rememberSpeed(record.site, measured)
  e.store.temp.drop(scratchOf(id))
  const what = `“${title}”`
  const size = `Saved ${what}, ${sizeWords(bytes)}${subtitles.length > 0 ? ', with subtitles' : ''}`
  const text = kind === 'subtitles' ? `Saved the subtitles of ${what}` : size
  e.runs.updateStep(step, {
    state: 'done',
    text: refused ? `${text}; ${refused} couldn’t be saved` : text,
    seconds: Math.round(took / 1000),
  })
  endDownload(record, 'done', {
    ...more,
    at: e.store.now(),
    bytes: bytes || record.bytes,
    error: undefined,
  })
}
