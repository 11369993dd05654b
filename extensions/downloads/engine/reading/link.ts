import type { Caller } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { LinkPlace } from '../types/info.ts'

/**
 * A link as text, written out as browsers do. Throws 400 for what is no web address. With a caller who
 * isn’t the person it also refuses (403) this computer’s own network and links that hold a key.
 */
export async function linkOf(text: string, caller?: Caller): Promise<string> {
  return notBuilt('linkOf', text, caller)
}

/** Whether it is a person’s page on X, which needs a sign-in. */
export function isXPerson(link: string): boolean {
  return notBuilt('isXPerson', link)
}

/** The page to read: of a channel one of its tabs, of a video in a list that list. */
export function listOf(link: string): LinkPlace {
  return notBuilt('listOf', link)
}
