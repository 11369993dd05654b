import { badInput, present, TessaryError } from '#packages/contracts'
import { choiceOf, directOf, HEIGHTS, hasVideo, soundExtOf } from '../reading/formats.ts'
import { foundOf } from '../reading/found.ts'
import { keyOf, playlistKeyOf } from '../reading/keys.ts'
import { picturesOf, shapeOf } from '../reading/pictures-of.ts'
import { SAY } from '../reading/words.ts'
import { lookOf } from '../records/look-of.ts'
import { monthOf, recordId } from '../records/places.ts'
import { downloads } from '../state/downloads.ts'
import type { SaveInput } from '../types/calls.ts'
import type { InfoRead, PageInfo } from '../types/info.ts'
import type { FoundRead } from '../types/read.ts'
import type { DownloadKind, DownloadRecord } from '../types/record.ts'

/** The record of a save, or why nothing is saved: for its step, and for the caller. */
export function recordFor(
  link: string,
  { info: item, playlist }: InfoRead,
  { as, quality = 'best', playlist: whole, language }: SaveInput,
): { record: DownloadRecord } | { refusal: string; error: TessaryError } {
  const all = whole && isMedia(item) ? playlist : undefined
  // The files of a podcast are straight ones, but its list is none.
  const info = all ? { ...item, direct: false } : item
  const read = foundOf(link, info, present({ playlist, want: language }))
  if (read.state === 'live') {
    const { line, fix } = SAY.live(read.siteName)
    return { refusal: line, error: new TessaryError(line, { fix, status: 409 }) }
  }
  const direct = directOf(info)
  if (as === 'pictures' && direct?.kind !== 'picture') {
    const fix = 'Paste the link of the picture itself, or save the video.'
    const error = badInput('Downloads can’t save the pictures of a post yet.', { fix })
    return { refusal: 'It isn’t a picture.', error }
  }
  const { subtitles = [] } = read
  if (as === 'subtitles' && subtitles.length === 0) {
    const error = badInput(`This ${direct ? 'link' : 'video'} has no subtitles.`)
    return { refusal: 'It has no subtitles.', error }
  }

  const kind = direct?.kind ?? kindToSave(as, hasVideo(info))
  const isVideo = !direct && kind === 'video'
  const { title, seconds, sizes } = (all && read.playlist) || read
  const key = all ? playlistKeyOf(all, link) : keyOf(info, link)
  const choice = direct || isVideo ? choiceOf(info, quality) : kind
  const urls = picturesOf(info)
  const now = downloads().e.store.now()
  const record: DownloadRecord = {
    id: recordId('d', now),
    key,
    link: link.replace(/#__youtubedl_smuggle=.*/, ''),
    site: read.site,
    siteName: read.siteName,
    title,
    who: read.who,
    seconds,
    kind,
    direct: direct?.ext,
    quality: isVideo ? choice : undefined,
    px: isVideo ? HEIGHTS[quality] : undefined,
    choice,
    soundExt: !direct && kind === 'sound' ? soundExtOf(info) : undefined,
    playlist: all && true,
    items: all && (read.playlist?.count ?? 1),
    language: language || kind === 'subtitles' ? subtitles[0]?.lang : undefined,
    pictures: !direct && urls.length > 0 ? urls : undefined,
    shape: shapeOf(info),
    bytes: expectedBytes(kind, sizes, quality),
    look: lookOf(key),
    at: now,
    state: 'downloading',
    run: '',
    month: monthOf(now),
    files: [],
    subtitles: [],
  }
  return { record: present(record) }
}

/** Not a picture or a document: those come one by one. */
function isMedia(info: PageInfo) {
  const { kind = 'video' } = directOf(info) ?? {}
  return kind === 'video' || kind === 'sound'
}

function kindToSave(as: SaveInput['as'], hasVideo: boolean): DownloadKind {
  if (as === 'subtitles') return 'subtitles'
  return as === 'sound' || !hasVideo ? 'sound' : 'video'
}

function expectedBytes(
  kind: DownloadKind,
  sizes: FoundRead['sizes'],
  quality: NonNullable<SaveInput['quality']>,
): number {
  if (kind === 'subtitles') return 0
  const size = kind === 'sound' ? sizes.sound : sizes[quality]
  return size ?? sizes.best ?? 0
}
