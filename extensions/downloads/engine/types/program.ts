import type { PageInfo } from './info.ts'

/**
 * The video downloader. The link, or the search, is given apart from the arguments: it stands last
 * on the command line, after "--", and decides whether the way leads past this computer’s network.
 */
export interface DownloaderTool {
  /** What one page is, by "-J". */
  json(link: string, args: string[]): Promise<PageInfo>
  /** What a page lists, by "-j": one for each line. */
  list(link: string, args: string[]): Promise<PageInfo[]>
  /** Downloads; the handle is there at once. */
  run(link: string, args: string[]): RunHandle
}

/** A download under way. */
export interface RunHandle {
  lines(hearer: (line: string, fromError: boolean) => void): void
  /** How far a program has come that is fetched first, in words. */
  getting(hearer: (line: string) => void): void
  /** Never rejects. */
  done: Promise<RunEnd>
  /** Ends the program and all that it started; what is left after three seconds is killed. */
  kill(): void
}

export interface RunEnd {
  /** 127 when a program couldn’t be had or started, 130 when it was killed before its start. */
  code: number
  /** Its error lines, each with its line break. */
  err: string
  /** The person’s line on a program that couldn’t be had. */
  missing?: string
  /** What to do about that. */
  fix?: string
  /** By `kill`, whatever its exit code says. */
  killed?: true
}
