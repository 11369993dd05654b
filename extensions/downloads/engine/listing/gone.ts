import { changed, downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'

/** Takes off the list what the Library no longer has; `item` is a Library item’s id. */
export function goneFromLibrary(item: string) {
  const { e, rows } = downloads()
  const isThere = (id: string) => Boolean(e.things.get(`studio:${id}`))
  if (isThere(item)) return
  const record = rows.get(item) ?? rows.get(item.replace(/-\d+$/, ''))
  if (!record || record.removed || record.state !== 'done' || record.kind === 'tweet') return
  if (itemsOf(record).some(isThere)) return
  rows.put({ ...record, removed: true })
  changed('downloads', record.id)
}

/** The ids of a download’s Library items. */
function itemsOf({ id, playlist, files }: DownloadRecord) {
  return playlist ? files.map((_, at) => `${id}-${at + 1}`) : [id]
}
