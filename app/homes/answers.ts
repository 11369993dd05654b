import { messageOf } from '#packages/contracts'
import type { Done } from '../shell.ts'

/** To a page that isn’t the window’s, while the home is locked, or during a switch. */
export const NOT_NOW: Done = { ok: false, error: 'Not now.' }

export const WRONG_PASSCODE = 'That passcode isn’t right.'

/** Does the work, and tells the window whether it is done. */
export async function done(work: () => Promise<unknown>): Promise<Done> {
  try {
    await work()
    return { ok: true }
  } catch (error) {
    return { ok: false, error: messageOf(error) }
  }
}

/** What a page sent as text; nothing is the empty one. */
export function textOf(argument: unknown): string {
  return argument === undefined || argument === null ? '' : String(argument)
}
