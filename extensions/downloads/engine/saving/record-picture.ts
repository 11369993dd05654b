import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { asJpeg, type KeptPicture } from '../pictures/as-jpeg.ts'
import { keepPicture } from '../pictures/keep-picture.ts'
import { changed, downloads } from '../state/downloads.ts'
import type { DownloadKind, DownloadRecord } from '../types/record.ts'

const PICTURED: DownloadKind[] = ['video', 'sound', 'picture', 'tweet']

const pictures = perEngine(() => ({
  /** By download. */
  making: new Map<string, Promise<string | undefined>>(),
  /** Downloads whose picture couldn’t be made. */
  tried: new Set<string>(),
}))

/** Makes a record’s picture beside its file; the path, or nothing. Never rejects. */
export async function keepFor(
  record: DownloadRecord,
  site?: Promise<KeptPicture | undefined>,
  seconds = record.playlist ? undefined : record.seconds,
): Promise<string | undefined> {
  const { id, month, title, kind, pictures: urls = [], shape } = record
  const { e, files } = downloads()
  const out = files.path(`${month}/${id}.jpg`)
  const file = record.files.find((path) => existsSync(path))
  try {
    const own = kind === 'picture' && file ? readFile(file).then(asJpeg) : site
    const video = kind === 'video' ? file : undefined
    return (await keepPicture({ out, urls, shape, video, seconds, site: own })) ? out : undefined
  } catch (error) {
    e.log(`downloads: no picture for “${title}”`, messageOf(error))
    return undefined
  }
}

/** The path of a saved record’s picture, made when it is first asked for. */
export async function pictureFile(id: string): Promise<string | undefined> {
  const record = downloads().rows.get(id)
  if (record?.state !== 'done' || !isPictured(record)) return undefined
  if (record.picture && existsSync(record.picture)) return record.picture
  const { making, tried } = pictures()
  if (record.kind === 'tweet' || tried.has(id)) return undefined
  const picture = making.get(id) ?? makeNow(record).finally(() => making.delete(id))
  making.set(id, picture)
  return picture
}

async function makeNow(record: DownloadRecord) {
  const { rows, closed } = downloads()
  const picture = await keepFor(record)
  if (closed.aborted) return undefined
  const stored = rows.get(record.id)
  if (picture && stored) rows.put({ ...stored, picture })
  if (!picture) {
    pictures().tried.add(record.id)
    changed('downloads', record.id)
  }
  return picture
}

export function isPictured({ kind }: DownloadRecord): boolean {
  return PICTURED.includes(kind)
}

/** Whether the picture of a saved record is worth asking for: its kind has one, and none failed. */
export function hasPicture(record: DownloadRecord): boolean {
  if (record.state !== 'done') return false
  // A post’s is made when it is saved, or never.
  if (record.kind === 'tweet') return record.picture !== undefined
  return isPictured(record) && !pictures().tried.has(record.id)
}

/** Has pictures tried again that couldn’t be made. */
export function forgetTried() {
  pictures().tried.clear()
}
