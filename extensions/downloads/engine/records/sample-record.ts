import type { FollowRecord } from '../types/follow.ts'
import type { DownloadRecord } from '../types/record.ts'

/** For tests: a saved video. */
export const TEA: DownloadRecord = {
  id: 'd-tea1',
  key: 'youtube tea',
  link: 'https://example.com/tea',
  site: 'youtube',
  siteName: 'YouTube',
  title: 'Tea',
  seconds: 60,
  kind: 'video',
  choice: '1080p',
  bytes: 1000,
  look: 20,
  at: 1,
  state: 'done',
  run: 'r-1',
  month: '2026/05',
  files: [],
  subtitles: [],
}

/** For tests: a followed page. */
export const TALKS: FollowRecord = {
  id: 'f-1',
  name: 'Tea talks',
  title: 'Tea talks',
  link: 'https://example.com/talks',
  source: 'https://example.com/talks',
  site: 'youtube',
  siteName: 'YouTube',
  as: 'video',
  every: 'day',
  since: 1,
  last: 0,
  made: 1,
}
