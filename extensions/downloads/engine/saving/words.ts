import type { DownloadRecord } from '../types/record.ts'

/** The step of a download while it goes on. */
export function doingWords({ kind, playlist, items, quality, direct }: DownloadRecord): string {
  if (direct) return `Downloading the ${kind}`
  if (playlist) {
    const what = { sound: 'sound only', subtitles: 'subtitles only' }
    const how = kind === 'sound' || kind === 'subtitles' ? what[kind] : quality
    return `Downloading ${items} videos, ${how}`
  }
  return kind === 'video' ? `Downloading the video, ${quality}` : `Downloading the ${kind}`
}
