import { notHereYet } from './not-here-yet.ts'

/*
 * The feed that tells of new releases, as the engine and the desktop shell both read it. Nothing of
 * Node is used here beyond what the caller hands in.
 */

/** What a feed says. */
export interface UpdateFeed {
  version: string
  /** Trimmed; empty when it has none. */
  notes: string
  signed: boolean
}

/** Where the feed is told from: the environment, and Node’s words for system and processor. */
export interface FeedPlace {
  env?: Record<string, string | undefined>
  platform?: string
  arch?: string
}

/** The feed’s file name. */
export function feedName(_platform?: string, _arch?: string): string {
  return notHereYet('feedName')
}

/** The feed’s address. */
export function feedLink(_place?: FeedPlace): string {
  return notHereYet('feedLink')
}

/** The page that a person is sent to for a feed’s releases. */
export function sitePage(_feed: string): string {
  return notHereYet('sitePage')
}

export function isVersion(_text: string): boolean {
  return notHereYet('isVersion')
}

/** The text of one value of a feed. */
export function scalar(_raw: string): string {
  return notHereYet('scalar')
}

/** Undefined for a text that is no feed. */
export function readUpdateFeed(_text: string): UpdateFeed | undefined {
  return notHereYet('readUpdateFeed')
}

/** Whether `a` is older than `b` (-1), newer (1), or neither. */
export function compareVersions(_a: string, _b: string): -1 | 0 | 1 {
  return notHereYet('compareVersions')
}
