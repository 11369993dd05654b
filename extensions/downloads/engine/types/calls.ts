import type { DownloadKind, DownloadRecord, Quality } from './record.ts'

/** What `downloads.save` takes. */
export interface SaveInput {
  link: string
  as: 'video' | 'sound' | 'subtitles' | 'pictures'
  quality?: Quality
  /** The whole playlist. */
  playlist?: boolean
  /** Subtitles in this language too. */
  language?: string
  /** Also when it was saved before. */
  again?: boolean
  /** The follow that saves it. */
  follow?: string
}

/** The job ends the call’s run; there is none for what was saved before, or is downloading already. */
export type SaveAnswer =
  | { row: DownloadRecord; already?: boolean; job?: undefined }
  | { row: DownloadRecord; already?: undefined; job: string }

export type DownloadAction = 'stop' | 'try-again' | 'remove' | 'restore'

export interface ManageAnswer {
  row: DownloadRecord
  summary: string
  /** Of a download that was started again. */
  job?: string
}

export interface DownloadFilter {
  state?: 'downloading' | 'saved' | 'failed' | 'stopped'
  kind?: DownloadKind
  site?: string
  /** Those taken off the list count too. */
  removed?: boolean
}

export interface SaveTweetAnswer {
  row: DownloadRecord
  already?: true
  /** How many of its pictures and videos X didn’t send. */
  missed?: number
  /** Why they aren’t in the Library. */
  library?: string
}
