import { readdirSync, rmdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'

/** The name of a download’s folder for partial files in the home’s scratch folder. */
export function scratchOf(download: string): string {
  return `downloads/${download}`
}

/** The subtitles that a download has put beside its media. */
export function subtitlesIn({ kind, language, dir, base }: DownloadRecord): string[] {
  if (dir === undefined || !(language || kind === 'subtitles')) return []
  const start = base ? `${base}.` : ''
  // Behind the name stands the language alone: “Tea.time.en.srt” isn’t of “Tea”.
  const isOwn = (name: string) =>
    name.startsWith(start) && (!start || /^[^.]+\.srt$/.test(name.slice(start.length)))
  return namesIn(dir)
    .filter((name) => name.endsWith('.srt') && isOwn(name))
    .map((name) => join(dir, name))
}

/** Removes what came of a download that was stopped: these files, and its partial ones. */
export function removeFiles(record: DownloadRecord, files: string[]) {
  const { e } = downloads()
  e.store.temp.drop(scratchOf(record.id))
  for (const file of files) {
    try {
      rmSync(file, { force: true })
    } catch (error) {
      e.log(`downloads: ${file} couldn’t be removed`, error)
    }
  }
  if (record.playlist && record.dir && namesIn(record.dir).length === 0) removeFolder(record.dir)
}

function namesIn(dir: string) {
  try {
    return readdirSync(dir)
  } catch {
    return []
  }
}

function removeFolder(dir: string) {
  try {
    rmdirSync(dir)
  } catch {
    // It was never made.
  }
}
