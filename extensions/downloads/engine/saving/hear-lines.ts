import { basename } from 'node:path'
import { present } from '#packages/contracts'
import { within } from '#packages/os'

/** A "[p] " line: how far one format of one video is. */
export interface ProgressLine {
  got?: number
  total?: number
  speed?: number
  format: string
  /** Of a playlist. */
  index?: number
  count?: number
}

/** A "[f] " line: a finished file in its place. */
export interface FileLine {
  path: string
  title: string
  seconds?: number
}

const PROGRESS = [
  'progress.status',
  'progress.downloaded_bytes',
  'progress.total_bytes',
  'progress.total_bytes_estimate',
  'progress.speed',
  'progress.eta',
  'info.format_id',
  'info.playlist_index',
  'info.n_entries',
]

/** Has the downloader print the lines that `progressLine` reads. */
export const PROGRESS_TEMPLATE = `download:[p] ${PROGRESS.map((field) => `%(${field})s`).join(' ')}`

/** Has it print a line for each file that is in its place. */
export const FILE_TEMPLATE = 'after_move:[f] %(filepath)s\t%(title)s\t%(duration)s'

export function progressLine(line: string): ProgressLine | undefined {
  if (!line.startsWith('[p] ')) return undefined
  const fields = line.slice(4).split(' ')
  if (fields.length !== PROGRESS.length) return undefined
  const [, got, total, estimate, speed, , format = '', index, count] = fields
  return present({
    got: numberIn(got),
    total: numberIn(total) ?? numberIn(estimate),
    speed: numberIn(speed),
    format,
    index: numberIn(index),
    count: numberIn(count),
  })
}

/** Only for a path in the folder whose name begins with the base: a title may hold lines of its own. */
export function fileLine(
  line: string,
  { dir, base }: { dir: string; base: string },
): FileLine | undefined {
  if (!line.startsWith('[f] ')) return undefined
  const [path = '', title = '', length] = line.slice(4).split('\t')
  if (!within(path, dir) || !basename(path).startsWith(base && `${base}.`)) return undefined
  const seconds = Math.round(numberIn(length) ?? 0)
  return { path, title: title === 'NA' ? '' : title, ...(seconds > 0 && { seconds }) }
}

/** The downloader writes “NA” for what it doesn’t know. */
function numberIn(text: string | undefined): number | undefined {
  const number = Number.parseFloat(text ?? '')
  return Number.isFinite(number) ? number : undefined
}
