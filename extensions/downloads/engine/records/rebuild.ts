import { isRecord } from '#packages/contracts'
import type { Files, Table } from '#packages/store'
import type { FollowRecord } from '../types/follow.ts'
import type { DownloadRecord } from '../types/record.ts'
import { FOLLOW_FILE, FOLLOWS, isRecordName } from './places.ts'

interface Handle {
  files: { work(name: string): Files }
  index: { downloads: Table<DownloadRecord>; downloads_follows: Table<FollowRecord> }
}

/** Fills the index from the records’ files. Whatever else lies in the folder is passed over. */
export function rebuild({ files, index }: Handle) {
  const folder = files.work('Downloads')
  for (const year of foldersIn(folder, '', /^\d{4}$/)) {
    for (const part of foldersIn(folder, year, /^\d{2}$/)) {
      const month = `${year}/${part}`
      for (const { name, dir } of folder.list(month)) {
        if (dir || !name.endsWith('.json') || !isRecordName(name.slice(0, -5))) continue
        const record = folder.readJson(`${month}/${name}`)
        if (isDownload(record, name)) {
          const { files, subtitles } = record
          index.downloads.put({
            ...record,
            month,
            files: texts(files),
            subtitles: texts(subtitles),
          })
        }
      }
    }
  }
  for (const name of foldersIn(folder, FOLLOWS, /./)) {
    const record = folder.readJson(`${FOLLOWS}/${name}/${FOLLOW_FILE}`)
    if (isFollow(record)) index.downloads_follows.put({ ...record, name })
  }
}

function foldersIn(folder: Files, key: string, names: RegExp): string[] {
  const entries = key ? folder.list(key) : folder.list()
  return entries.filter(({ name, dir }) => dir && names.test(name)).map(({ name }) => name)
}

/** A record may be written by hand. */
function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []
}

function isDownload(value: unknown, file: string): value is DownloadRecord {
  return isRecord(value) && `${value.id}.json` === file && typeof value.link === 'string'
}

function isFollow(value: unknown): value is FollowRecord {
  return isRecord(value) && typeof value.id === 'string' && typeof value.source === 'string'
}
