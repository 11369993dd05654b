import { type PictureFacts, pictures } from '#packages/media'
import { Clock } from '#packages/store'
import type { MediaKind } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import { askFfprobe, type Probed } from './ask-ffprobe.ts'

const DAY = 24 * 60 * 60 * 1000
const FIRST_DATE = Date.UTC(1990, 0, 1)

/** When a photo or video was taken, by its file. It fails only when it is stopped. */
export async function readTaken(
  file: string,
  kind: MediaKind,
  work: MediaWork = {},
): Promise<number | null> {
  try {
    if (kind === 'image') return photoTaken((await pictures().facts(file, work.signal)).taken)
    return videoTaken(await askFfprobe(file, ['-show_entries', 'format_tags:stream_tags'], work))
  } catch {
    // Whoever was stopped must not write down that there is no date.
    work.signal?.throwIfAborted()
    return null
  }
}

export function photoTaken(taken: PictureFacts['taken']): number | null {
  if (!taken) return null
  const { clock, zone } = taken
  return plausible(zone ? clock - minutesOf(zone) * 60_000 : asLocalTime(clock))
}

export function videoTaken({ format, streams = [] }: Probed): number | null {
  const dates = [
    format?.tags?.['com.apple.quicktime.creationdate'],
    format?.tags?.creation_time,
    streams.find((stream) => stream.tags?.creation_time)?.tags?.creation_time,
  ]
  for (const date of dates) {
    const moment = plausible(date ? momentOf(date) : Number.NaN)
    if (moment !== null) return moment
  }
  return null
}

/** Cameras whose clock was never set write 1970, or 1904. */
function plausible(moment: number): number | null {
  return moment > FIRST_DATE && moment < Clock.now() + DAY ? moment : null
}

/** "+0200" is no zone to `Date`, and much that is no date is one. */
function momentOf(date: string): number {
  if (!/^\d{4}-\d\d-\d\d/.test(date)) return Number.NaN
  return Date.parse(date.replace(/([+-]\d\d)(\d\d)$/, '$1:$2'))
}

/** Of "-05:30". */
function minutesOf(zone: string): number {
  const [hours = 0, minutes = 0] = zone.slice(1).split(':').map(Number)
  return (zone.startsWith('-') ? -1 : 1) * (hours * 60 + minutes)
}

/** The moment at which a clock of this computer’s zone read what `clock` is in UTC. */
function asLocalTime(clock: number): number {
  const date = new Date(clock)
  return new Date(
    date.getUTCFullYear(),
    date.getUTCMonth(),
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
  ).getTime()
}
