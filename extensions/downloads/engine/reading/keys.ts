import type { PageInfo } from '../types/info.ts'

/** What names plain files and pages after the last part of their address. */
const PLAIN = ['generic', 'html5mediaembed']

/** By which earlier saves of one video, sound or file are found. Plain files also go by their link. */
export function keyOf(info: PageInfo, link: string): string {
  const extractor = (info.extractor_key ?? info.ie_key ?? 'generic').toLowerCase()
  const id = info.id ?? ''
  if (!PLAIN.includes(extractor)) return `${extractor} ${id}`
  const [address = '', mark = ''] = link.split('#', 2)
  // The downloader hands an episode’s own id on in its link, whose query may be another each day.
  if (mark.startsWith('__youtubedl_smuggle=') && mark.includes('force_videoid')) {
    return `${extractor} ${URL.parse(address)?.host} ${id}`
  }
  return `${extractor} ${id} ${address}`
}

export function playlistKeyOf(playlist: PageInfo, link: string): string {
  const extractor = (playlist.extractor_key ?? playlist.ie_key ?? 'list').toLowerCase()
  const key = `${extractor}:${playlist.id ?? ''}`
  return PLAIN.includes(extractor) ? `${key} ${link.split('#', 1)[0]}` : key
}
