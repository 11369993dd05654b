import { present } from '#packages/contracts'
import type { PostMedia } from '../types/post.ts'
import type { PostWords } from './post-json.ts'

const ENDING = /\.(jpe?g|png|webp|gif)$/i

/** The pictures and videos of a post that X gives, in its order. */
export function mediaOf({ mediaDetails }: PostWords): PostMedia[] {
  return mediaDetails.flatMap((medium): PostMedia | [] => {
    const { type, media_url_https, ext_media_availability, video_info } = medium
    const status = ext_media_availability?.status
    if (status !== undefined && status !== 'Available') return []
    const still = isAt('pbs.twimg.com', media_url_https) ? media_url_https : undefined
    if (type === 'photo') return still ? pictureAt(still) : []
    if (type !== 'video' && type !== 'animated_gif') return []
    const [best] = (video_info?.variants ?? [])
      .filter(({ content_type, url }) => {
        return content_type === 'video/mp4' && isAt('video.twimg.com', url)
      })
      .sort((a, b) => b.bitrate - a.bitrate)
    if (!best) return []
    const length = video_info?.duration_millis
    const seconds = length ? Math.round(length / 1000) : undefined
    return present({ kind: 'video', url: best.url, ext: 'mp4', poster: still, seconds })
  })
}

function pictureAt(still: string): PostMedia {
  const url = new URL(still)
  const ending = ENDING.exec(url.pathname)?.[1]?.toLowerCase() ?? 'jpg'
  url.searchParams.set('name', 'large')
  const ext = ending === 'jpeg' ? 'jpg' : (ending as PostMedia['ext'])
  return { kind: 'picture', url: url.href, ext }
}

function isAt(host: string, address: string | undefined) {
  const url = URL.parse(address ?? '')
  return url?.protocol === 'https:' && url.hostname === host
}
