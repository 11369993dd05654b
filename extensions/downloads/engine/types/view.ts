import type { ThingRef } from '#packages/contracts'
import type { FollowShown } from './follow.ts'
import type { TweetShown } from './post.ts'
import type { DownloadKind } from './record.ts'

/** A download as the window and cards show it. */
export interface DownloadRow {
  id: string
  link: string
  site: string
  title: string
  who?: string
  seconds: number
  bytes: number
  look: number
  at: number
  kind: Exclude<DownloadKind, 'subtitles'>
  quality?: string
  items?: number
  state: 'downloading' | 'done'
  /** These four only while it downloads. */
  done?: number
  speed?: number
  left?: number
  getting?: string
  /** What the Library has of it. */
  thing?: ThingRef
  /** Where it opens in the Library. */
  library?: string
  /** The door’s path of its file, and of its picture. */
  media?: string
  picture?: string
  /** The title of the follow that saved it. */
  from?: string
  tweet?: TweetShown
}

/** All that the Downloads screen shows. */
export interface DownloadsHome {
  now: number
  /** Those downloading, the oldest first, then the newest saved. */
  downloads: DownloadRow[]
  counts: {
    saved: number
    downloading: number
    video: number
    sound: number
    picture: number
    tweet: number
    /** Most first. */
    sites: { site: string; name: string; count: number }[]
  }
  follows: FollowShown[]
}
